/*
 * Joins the project's folder, a literal set at compile time, with `name`.
 */
#include "ProjectFile.h"

std::string ProjectFile(const std::string& name)
{
    return PROJECT_FOLDER "/" + name;
}
