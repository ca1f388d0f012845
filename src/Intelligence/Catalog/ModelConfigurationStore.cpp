#include "Intelligence/Catalog/ModelConfigurationStore.h"

#include "Core/Files/FileError.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

namespace {

using Kind = ModelConfigurationStoreError::Kind;

const QString key = QStringLiteral("intelligence.model-configuration.v1");

QString textOf(Kind kind) {
    switch (kind) {
        case Kind::unreadableConfiguration:
            return AppText::bilingual(u"无法读取已保存的模型选择。", u"The saved model selection could not be read.");
        case Kind::writeFailed:
            return AppText::bilingual(u"无法保存模型选择。", u"The model selection could not be saved.");
        case Kind::credentialRollbackFailed:
            return AppText::bilingual(u"模型选择未保存，原密钥也未能恢复，请重新保存密钥。",
                                      u"The model selection was not saved, and the previous key could not be put back. "
                                      u"Save the key again.");
    }
    Q_UNREACHABLE();
}

}  // namespace

ModelConfigurationStoreError::ModelConfigurationStoreError(Kind kind) : Error(textOf(kind)), kind_(kind) {}

std::optional<LLMModelConfiguration> ModelConfigurationStore::load() const {
    const auto stored = settings_.value<QByteArray>(key);
    if (!stored) return std::nullopt;
    try {
        return fromJson<LLMModelConfiguration>(*stored);
    } catch (const JsonError&) {
        throw ModelConfigurationStoreError(Kind::unreadableConfiguration);
    }
}

void ModelConfigurationStore::save(const LLMModelConfiguration& configuration) {
    try {
        // The form in which it has always been stored
        settings_.set(key, writeJson(toJson(configuration)).replace("/", "\\/"));
    } catch (const FileError&) {
        throw ModelConfigurationStoreError(Kind::writeFailed);
    }
}

void ModelConfigurationStore::clear() {
    try {
        settings_.remove(key);
    } catch (const FileError&) {
        throw ModelConfigurationStoreError(Kind::writeFailed);
    }
}
