"""Takes one of the demo's photos, or the frames of its film that aren't there yet:
blender -b --python photo.py -- NAME PAPERS OUT SCALE SAMPLES
"""
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))

import everyday  # noqa: E402
import studio  # noqa: E402
import things  # noqa: E402
import trip  # noqa: E402

name, papers, out, scale, samples = sys.argv[sys.argv.index("--") + 1 :]

things.PAPERS = papers
studio.empty()
{**everyday.SCENES, **trip.SCENES}[name]()
if name != "film":
    studio.take(out, int(scale), int(samples))
else:
    # Every other one first: half of them are a film, too.
    for frame in (*range(0, trip.FILM_FRAMES, 2), *range(1, trip.FILM_FRAMES, 2)):
        path = f"{out}/{frame:03}.png"
        if not os.path.exists(path):
            trip.fly(frame)
            studio.take(path, int(scale), int(samples))
