#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Support/BundleFiles.h"
#include "Support/Demonstration.h"
#include "Support/FailingCall.h"
#include "Support/FailureText.h"

#include <QProcess>

#include <gmock/gmock.h>
#include <mutex>
#include <random>

using namespace Qt::StringLiterals;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace {

VantleBundleBuildRequest expenseReport(const TemporaryFolder& folder) {
    Demonstration recording(folder, u"每周报销 / 差旅"_s, u"zh_CN"_s);
    recording.say(u"每周五我要把差旅报销的合计金额填到公司的报销系统里。"_s);
    recording.lookAt({.application = u"LibreOffice Calc"_s,
                      .bundleIdentifier = u"libreoffice-calc"_s,
                      .title = u"三月报销.ods — LibreOffice Calc"_s,
                      .documentPath = u"/home/wang/文档/三月报销.ods"_s});
    recording.say(u"先打开三月报销这个表格，复制最后一行的合计金额。"_s);
    recording.click();
    recording.copy(u"1280.50"_s);
    recording.lookAt({.application = u"Firefox"_s,
                      .bundleIdentifier = u"firefox-esr"_s,
                      .title = u"新建报销单 — 办公系统"_s,
                      .url = u"https://oa.example.cn/expense/new"_s});
    recording.say(u"然后把金额粘贴到合计这一栏，类别一定要选差旅费。"_s);
    recording.click();
    recording.press(u"paste"_s);
    recording.mark();
    recording.press(u"save"_s);
    recording.say(u"最后保存成草稿就完成了，不要点提交。"_s);
    return recording.finish();
}

VantleBundleBuildRequest newsletter(const TemporaryFolder& folder) {
    Demonstration recording(folder, u"Team newsletter: links?"_s, u"en_GB"_s);
    recording.say(u"Every Monday I need the three newest articles in our newsletter draft."_s);
    recording.lookAt({.application = u"Firefox"_s,
                      .bundleIdentifier = u"firefox-esr"_s,
                      .title = u"Articles"_s,
                      .url = u"https://intranet.example.org/articles"_s});
    recording.say(u"Copy the title and the address of each article."_s);
    recording.copy(u"New office hours, https://intranet.example.org/articles/91"_s);
    recording.lookAt(
        {.application = u"Thunderbird"_s, .bundleIdentifier = u"thunderbird"_s, .title = u"Write: Newsletter"_s});
    recording.press(u"paste"_s);
    recording.say(u"Please don't send it, I read it once more myself."_s);
    return recording.finish();
}

/// Time that passes only by being looked at, a second each time. Something else may happen then, too.
class SteppingClock final : public Clock {
  public:
    explicit SteppingClock(std::function<void()> happen = [] {}) : happen_(std::move(happen)) {}

    Date now() const override { return {}; }
    std::chrono::nanoseconds monotonic() const override {
        const std::scoped_lock lock(mutex_);  // files are copied by several threads
        happen_();
        return std::chrono::seconds(++readings_);
    }
    std::chrono::nanoseconds sinceBoot() const override { return monotonic(); }
    Async<> sleep(std::chrono::nanoseconds) override { co_return; }

  private:
    std::function<void()> happen_;
    mutable std::mutex mutex_;
    mutable int readings_ = 0;
};

constexpr double forever = 1e9;

class VantleBundleBuilderTest : public testing::Test {
  protected:
    VantleBundleResult build(const VantleBundleBuildRequest& request) const {
        return VantleBundleBuilder(clock, temporary).build(request);
    }

    /// The text of the failure, which must leave every file as it was.
    QString failureOf(const std::function<void()>& build) const {
        folder.makeFolder(u"temporary/Brivanta-Output");
        const auto before = folder.snapshot();
        const QString failure = failureTextOf(build);
        if (!failure.isEmpty()) EXPECT_EQ(folder.snapshot(), before) << failure.toStdString();
        return failure;
    }

    const SystemClock clock;
    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder(u"temporary");
};

QByteArrayList sorted(const QByteArray& lines) {
    QByteArrayList list = lines.split('\n');
    std::ranges::sort(list);
    return list;
}

QByteArray document(const VantleBundleResult& bundle, const QString& name) {
    return VantleArchiveIO(bundle.zipPath).readEntry(name, 1 << 20);
}

}  // namespace

TEST_F(VantleBundleBuilderTest, TurnsARecordingIntoABundleThatOthersCanRead) {
    struct Case {
        VantleBundleBuildRequest (*record)(const TemporaryFolder&);
        QString soundFile;
        std::string wish;
    };
    const Case cases[] = {
        {expenseReport, u"assets/audio/每周报销 差旅的录音.m4a"_s, "最后保存成草稿就完成了，不要点提交。"},
        {newsletter, u"assets/audio/Team newsletter links recording.m4a"_s,
         "Please don't send it, I read it once more myself."},
    };
    for (const auto& [record, soundFile, wish] : cases) {
        const TemporaryFolder session;
        VantleBundleBuildRequest request = record(session);
        request.session.startedAt += std::chrono::milliseconds(900);
        const VantleBundleResult bundle = build(request);
        EXPECT_EQ(bundle.completeness, SessionCompleteness::complete);
        const auto manifest = fromJson<BundleManifest>(document(bundle, u"manifest.json"_s));
        EXPECT_EQ(bundle.sessionDurationMs, manifest.session.durationMilliseconds());
        EXPECT_THAT(document(bundle, u"TASK.md"_s).toStdString(), HasSubstr(wish));
        // The sound file has its new name everywhere.
        EXPECT_THAT(document(bundle, u"timeline.jsonl"_s).toStdString(),
                    AllOf(HasSubstr(soundFile.toStdString()), Not(HasSubstr("original.m4a"))));

        QProcess reader;
        reader.setWorkingDirectory(session.makeFolder(u"unpacked"));
        reader.start(u"sh"_s, {u"-c"_s,
                               u"export LC_ALL=C.UTF-8; unzip -q \"$0\" && sha256sum --check --strict --quiet "
                               "checksums.sha256 && find -type f -printf '%P\\n'"_s,
                               bundle.zipPath});
        ASSERT_TRUE(reader.waitForFinished());
        EXPECT_EQ(reader.readAllStandardError(), "");
        const QByteArrayList files = reader.readAllStandardOutput().trimmed().split('\n');
        const qsizetype documents = 13;
        EXPECT_EQ(files.size(), documents + std::ssize(request.assets));
        EXPECT_TRUE(files.contains(soundFile.toUtf8()));
    }
}

TEST_F(VantleBundleBuilderTest, TellsWhatIsMissing) {
    VantleBundleBuildRequest request = expenseReport(folder);
    request.failureReasons = {u"The microphone was silent."_s};
    request.capturePolicy.reset();
    request.events[0].assetRefs.push_back(u"lost"_s);
    QFile::remove(request.assets.back().sourcePath);

    const VantleBundleResult bundle = build(request);
    EXPECT_EQ(bundle.completeness, SessionCompleteness::partial);
    const auto manifest = fromJson<BundleManifest>(document(bundle, u"manifest.json"_s));
    EXPECT_THAT(
        manifest.failureReasons,
        ElementsAre(u"The microphone was silent."_s,
                    u"Missing asset screen-frame-013-display-65 at assets/screens/keyframes/"
                    "screen-frame-013-display-65.png"_s,
                    u"Timeline references unknown asset id: lost"_s, u"Bundle 6.1 capture policy is missing."_s));

    VantleBundleBuildRequest interrupted = expenseReport(folder);
    interrupted.events[1].type = u"evidence.gap"_s;
    const VantleBundleResult withGap = build(interrupted);
    EXPECT_EQ(withGap.completeness, SessionCompleteness::partial);
    EXPECT_THAT(fromJson<BundleManifest>(document(withGap, u"manifest.json"_s)).failureReasons, IsEmpty());

    EXPECT_EQ(build({}).completeness, SessionCompleteness::invalid);
}

TEST_F(VantleBundleBuilderTest, RefusesWhatCanNotBePackedSafely) {
    using Request = VantleBundleBuildRequest;
    struct Case {
        std::function<void(Request&)> spoil;
        std::string failure;
    };
    const auto withPath = [](const QString& path) {
        return [path](Request& request) { request.assets[0].relativePath = path; };
    };
    const auto withSource = [](const QString& path) {
        return [path](Request& request) { request.assets[0].sourcePath = path; };
    };
    const QString link = folder.makeLink(u"link", folder.write(u"secret", "secret"));
    const Case cases[] = {
        {[](Request& request) {
             request.events[1].id = request.events[0].id;
             request.assets[1].id = request.assets[0].id;
         },
         "Invalid work bundle: Duplicate event id: 1087EBE8-1EF8-5D97-8873-735B4949004D"},
        {[](Request& request) { request.assets[1].id = request.assets[0].id; },
         "Invalid work bundle: Duplicate asset id: screen-frame-001-display-65"},
        {withPath(u"assets/audio/../../.bashrc"_s), "Invalid asset relative path: assets/audio/../../.bashrc"},
        {withPath(u"/assets/audio/a"_s), "Invalid asset relative path: /assets/audio/a"},
        {withPath(u"assets/audio/"_s), "Invalid asset relative path: assets/audio/"},
        {withPath(u"assets/ax/a\nb"_s), "Invalid asset relative path: assets/ax/a\nb"},
        {withPath(u"assets/Audio/a"_s), "Asset path is outside the bundle allowlist: assets/Audio/a"},
        {withPath(u"TASK.md"_s), "Asset path is outside the bundle allowlist: TASK.md"},
        {withPath(u"assets\\audio/original.m4a"_s), "Duplicate asset relative path: assets/audio/original.m4a"},
        {withSource(link), "Asset is not a regular file: " + link.toStdString()},
        {withSource(folder.path()), "Asset is not a regular file: " + folder.path().toStdString()},
        {[](Request& request) { request.transcript[0].confidence = std::numeric_limits<double>::quiet_NaN(); },
         InternalError(QString()).message().toStdString()},
    };
    const Request good = expenseReport(folder);
    for (const auto& [spoil, failure] : cases) {
        Request request = good;
        spoil(request);
        EXPECT_EQ(failureOf([&] { build(request); }).toStdString(), failure);
    }

    const VantleBundleBuilder::Limits small{.archivePreflight = BundleArchivePreflight({.maximumEntryCount = 20})};
    EXPECT_EQ(failureOf([&] { VantleBundleBuilder(clock, temporary, small).build(good); }),
              u"Generated bundle archive has too many entries: 26 exceeds 20"_s);
}

TEST_F(VantleBundleBuilderTest, FitsALongRecordingWithManyWindowsIntoTheArchive) {
    Demonstration recording(folder, u"Photos"_s, u"en_GB"_s);
    for (int i = 0; i < 20; ++i) recording.lookAt({.title = u"Photo %1"_s.arg(i)});
    VantleBundleBuildRequest request = recording.finish();
    // What nothing compresses
    std::mt19937 random(1);
    QByteArray photo(50'000, Qt::Uninitialized);
    std::ranges::generate(photo, [&] { return static_cast<char>(random()); });
    for (const BundleAssetSource& asset : request.assets) folder.write(u"session/"_s + asset.relativePath, photo);
    constexpr quint64 limit = 600'000;
    const VantleBundleBuilder::Limits small{.archivePreflight = BundleArchivePreflight({.maximumArchiveBytes = limit})};
    const VantleBundleResult bundle = VantleBundleBuilder(clock, temporary, small).build(request);
    const auto plan = fromJson<AgentVisualEvidencePlan>(document(bundle, u"visual-evidence.json"_s));
    EXPECT_THAT(plan.retainedAssetIDs, AllOf(SizeIs(testing::Ge(8)), Contains(u"screen-frame-001-display-65"_s)));
    const BundleFiles files = unpacked(bundle.zipPath);
    EXPECT_EQ(sorted(files.at(u"checksums.sha256"_s)), sorted(checksums(files)));
}

TEST_F(VantleBundleBuilderTest, GivesFilesNamesThatEveryReaderTakes) {
    VantleBundleBuildRequest request = expenseReport(folder);
    const auto copied = std::ranges::find(request.assets, u"clipboard.text"_s, &BundleAssetSource::kind);
    copied->relativePath = u"assets/clipboard/what [now]?.txt"_s;
    EXPECT_EQ(document(build(request), u"assets/clipboard/what -now--.txt"_s), "1280.50");
}

TEST_F(VantleBundleBuilderTest, EndsInTimeWhereverItIs) {
    const VantleBundleBuildRequest request = expenseReport(folder);
    QString failure;
    int seconds = 0;
    for (;; seconds += 1 + seconds / 10) {
        const SteppingClock clock;
        const VantleBundleBuilder builder(clock, temporary,
                                          {.archiveTimeoutSeconds = forever, .buildTimeoutSeconds = double(seconds)});
        failure = failureOf([&] { builder.build(request); });
        if (failure.isEmpty()) break;
        ASSERT_EQ(failure, u"bundle build exceeded its %1.0-second end-to-end deadline"_s.arg(seconds));
    }
    EXPECT_GT(seconds, 100);

    const SteppingClock clock;
    const VantleBundleBuilder slowPacker(clock, temporary,
                                         {.archiveTimeoutSeconds = 0, .buildTimeoutSeconds = forever});
    EXPECT_EQ(failureOf([&] { slowPacker.build(request); }), u"zip exceeded its 0.0-second wall-clock deadline"_s);

    std::stop_source cancelled;
    cancelled.request_stop();
    EXPECT_EQ(failureOf([&] { VantleBundleBuilder(clock, temporary).build(request, {}, cancelled.get_token()); }),
              u"bundle build exceeded its 180.0-second end-to-end deadline"_s);
}

TEST_F(VantleBundleBuilderTest, LeavesNothingOnAFullDisk) {
    const VantleBundleBuildRequest request = expenseReport(folder);
    const auto failureWithout = [&](int call) {
        return failureOf([&] { withFailingCall(call, ENOSPC, [&] { build(request); }); }).toStdString();
    };
    EXPECT_EQ(failureWithout(SYS_renameat2), "“START_HERE.md” could not be saved: the disk is full.");
    EXPECT_THAT(failureWithout(SYS_pwrite64), StartsWith("zip failed with status 28: "));
}

TEST_F(VantleBundleBuilderTest, PacksNothingThatWasWrittenToOnceItWasHashed) {
    const VantleBundleBuildRequest request = expenseReport(folder);
    const BundleAssetSource& asset = request.assets.front();
    bool isWritten = false;
    const SteppingClock clock([&] {
        const QStringList staging = QDir(temporary).entryList({u"Brivanta-Staging-*"_s});
        const bool areHashed = !staging.isEmpty() && QFile::exists(temporary + u'/' + staging[0] + u"/START_HERE.md"_s);
        if (isWritten || !areHashed) return;
        isWritten = true;
        QFile file(asset.sourcePath);
        ASSERT_TRUE(file.open(QFile::Append));
        file.write("more");
    });
    const VantleBundleBuilder builder(clock, temporary,
                                      {.archiveTimeoutSeconds = forever, .buildTimeoutSeconds = forever});
    EXPECT_THAT(failureTextOf([&] { builder.build(request, folder.path(u"out")); }).toStdString(),
                StartsWith("Invalid work bundle: A file was changed while it was packed: assets/"));
    EXPECT_TRUE(QDir(folder.path(u"out")).isEmpty());
}

TEST_F(VantleBundleBuilderTest, ReplacesNoFile) {
    const VantleBundleBuildRequest request = expenseReport(folder);
    // The name of the ZIP is known as soon as the build begins to write.
    QString taken;
    const SteppingClock clock([&] {
        const QStringList staging = QDir(temporary).entryList({u"Brivanta-Staging-*"_s});
        if (staging.isEmpty() || !taken.isEmpty()) return;
        taken = u"out/%1.brivanta.zip"_s.arg(staging[0].section(u'-', 2));
        folder.write(taken, "mine");
    });
    const VantleBundleBuilder builder(clock, temporary,
                                      {.archiveTimeoutSeconds = forever, .buildTimeoutSeconds = forever});
    const QString failure = failureTextOf([&] { builder.build(request, folder.path(u"out")); });
    EXPECT_EQ(failure, u"Output already exists: "_s + folder.path(taken));
    EXPECT_EQ(folder.read(taken), "mine");
}
