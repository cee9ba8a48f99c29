#pragma once

#include "core/Loading/DataLoader.h"

namespace Velm::Kivoro
{

/// A loader for the documents of the game list. Besides what `DataLoader` does, it logs each request, repeats
/// a POST too, and replaces an attempt that is still receiving after two minutes.
class XMLLoader : public DataLoader
{
public:
    const Runtime::Xml& data = data_xml;
    const double& percents_completed = loading_progress; // from 0 to 1

private:
    std::string AddressOf(const std::string& url) const override;
    void Trace(const Runtime::Request& asked) const override;
    void LoadRequest() override;
    void TakeProgress(const Runtime::Request& answer) override;
    void TakeFailure(const Runtime::Request& answer) override;

    double last_time = 0; // when the attempt began, in milliseconds
};

} // namespace Velm::Kivoro
