"""Puts the finished pictures where the program finds them, with cards and documents, and lays out the contact sheets."""
import json
import shutil
from pathlib import Path

import cards
import clips
import documents
import stage
from names import ACTIONS, STILLS, persona_name
from PIL import Image

HERE = Path(__file__).parent
OUT = HERE / "CharacterMotionV2"


def outline(file):
    return json.loads(file.with_suffix(".json").read_text())


def stills(who):
    """Pictures that stand, and the cards drawn from them; returns the outlines by name."""
    made, folder, outlines = stage.WORK / "pictures" / who, OUT / who, {}
    for base, pose in STILLS.items():
        name = persona_name(base, who)
        shutil.copyfile(made / f"{pose}.webp", folder / f"{name}.webp")
        outlines[name] = outline(made / pose)
    for name, card in cards.all_of(who, made).items():
        card.save(folder / f"{name}.webp", quality=90, method=6)
    return outlines


def pack(who):
    """The neutral picture and the clips."""
    made, folder, playing, resting = stage.WORK / "pictures" / who, OUT / who, clips.pictures(), clips.resting()
    shutil.rmtree(folder / "frames", ignore_errors=True)
    (folder / "frames").mkdir(parents=True)
    found = {p: outline(made / p) for p in clips.all_pictures()}
    for picture in found:
        shutil.copyfile(made / f"{picture}.webp", folder / "frames" / f"{picture}.webp")
    documents.sequence(folder, who, "neutral", "always", resting, "neutral", found)
    for action in ACTIONS:
        *shown, last = playing[action]
        documents.sequence(folder, who, action, "idle", [(p, 1 / clips.RATE, action) for p in shown], last, found)
    documents.pack(folder, who)


def sheet(name, files, height, columns, ground=("#e8edf2", "#2b2f38")):
    """Pictures side by side; light above, dark below."""
    files = [Image.open(f).convert("RGBA") for f in files]
    files = [p.resize((round(p.width * height / p.height), height), Image.LANCZOS) for p in files]
    wide = max(p.width for p in files)
    rows = -(-len(files) // columns)
    out = Image.new("RGB", (wide * columns, height * rows * len(ground)))
    for g, colour in enumerate(ground):
        out.paste(colour, (0, g * rows * height, out.width, (g + 1) * rows * height))
        for k, p in enumerate(files):
            out.paste(p, (k % columns * wide + (wide - p.width) // 2, (g * rows + k // columns) * height), p)
    out.save(HERE / "sheets" / f"{name}.webp", quality=80, method=6)


def sheets(who):
    """What has to be looked at before the pictures are accepted."""
    folder = OUT / who
    (HERE / "sheets").mkdir(exist_ok=True)
    sheet(f"{who}-stills", [folder / f"{persona_name(n, who)}.webp" for n in STILLS], 240, 7)
    resting = [p for p, _, _ in clips.resting()][:19]       # a blink and a breath
    for clip, shown in dict(neutral=resting, **{c: p[::2] for c, p in clips.pictures().items()}).items():
        sheet(f"{who}-{clip}", [folder / "frames" / f"{p}.webp" for p in shown], 150, 10, ("#e8edf2",))


def everything():
    outlines = {}
    for who in "orvel", "irvessa":
        pack(who)
        outlines.update(stills(who))
        sheets(who)
    shutil.copyfile(stage.WORK / "pictures/whiteboard.webp", OUT / "WelcomeWhiteboardBackground.webp")
    documents.index(OUT, outlines)
    cards.theme(stage.WORK / "pictures/orvel", HERE / "icons/hicolor")
