"""The documents that the program reads, from the finished pictures and their outlines."""
import hashlib
import json

import clips
from names import ACTIONS, INDEXED, persona_name
from PIL import Image

REVIEW = "accepted-production"      # somebody has looked at the contact sheets; anything else keeps the pictures out of the program


def resource(folder, path):
    """A picture as the documents name it: where it lies below the folder, what it holds, how large it is."""
    file = folder / path
    width, height = Image.open(file).size
    return dict(path=path, sha256=hashlib.sha256(file.read_bytes()).hexdigest(), width=width, height=height)


def geometry(outline):
    def points(polygon):
        return [dict(x=x, y=y) for x, y in polygon]
    found = dict(reviewed=REVIEW == "accepted-production", notebook=points(outline["notebook"]), badge=points(outline["badge"]))
    for thing in "notebook", "badge":
        if outline[thing]:                              # what lights up is the closed outline
            found[thing + "Glow"] = [points(outline[thing] + outline[thing][:1])]
    return found


def write(file, value):
    """One line for each entry of a list, so that changes can be read."""
    text = json.dumps(value, ensure_ascii=False, separators=(",", ":"))
    for start in '{"resource":', '{"name":', '{"action":', '"frames":', '"terminal":', '"fallback":', '"resources":', '"assets":', '"clips":':
        text = text.replace(start, "\n" + start)
    file.write_text(text + "\n")


def sequence(folder, who, name, trigger, shown, last, outlines):
    """shown: (picture, seconds, part of the movement) in playing order; last: the picture that stays."""
    def frame(picture, seconds, segment):
        return dict(resource=picture, duration=round(seconds, 6), segment=segment, geometry=geometry(outlines[picture]))
    used = dict.fromkeys([p for p, _, _ in shown] + [last, "neutral"])
    write(folder / f"{name}.json", dict(
        schemaVersion=1, id=f"{who}-{name}", persona=who, scene="desktop", trigger=trigger, sourceFPS=clips.RATE,
        resources={p: resource(folder, f"frames/{p}.webp") for p in used},
        frames=[frame(*f) for f in shown], terminal=frame(last, 1 / clips.RATE, "end"),
        fallback=frame("neutral", 1 / clips.RATE, "fallback")))


def pack(folder, who):
    write(folder / "pack.json", dict(
        schemaVersion=1, persona=who, visualReview=REVIEW,
        neutral="neutral.json", badge="badge.webp", clips=[dict(action=a, manifest=f"{a}.json") for a in ACTIONS]))


def index(root, outlines):
    """static-artwork.json: the stills of both personas. Those that are never clicked need no outlines."""
    assets = []
    for who in "orvel", "irvessa":
        for base in INDEXED:
            name = persona_name(base, who)
            entry = dict(name=name, **resource(root, f"{who}/{name}.webp"))
            if "Motion_settings" not in name:
                entry["geometry"] = geometry(outlines[name])
            assets.append(entry)
    write(root / "static-artwork.json", dict(
        schemaVersion=1, visualReview=REVIEW, assets=assets))
