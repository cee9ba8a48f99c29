# The application folder: everything that the hub reads, made from content/, the art beside the code and the icon
# set.
