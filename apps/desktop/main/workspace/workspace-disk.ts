// A workspace may lie on a disk that goes away. Its place can stay as an empty folder: what is made there meanwhile lies hidden below
// the disk once that is back, and nobody finds it.
import { existsSync, realpathSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

export class WorkspaceDisk {
  readonly #root: string;
  readonly #appFolder: string;
  /** The one on which the workspace was last seen; null until then. */
  #disk: number | null = null;
  /** The one that is found in its place while it is away; null where that can't be. */
  #below: number | null = null;

  constructor(root: string, appDir: string) {
    this.#root = root;
    this.#appFolder = join(root, appDir);
    this.#note();
  }

  /**
   * To be called before anything is made in the workspace, and before something counts as gone. Throws while its disk is away. A
   * workspace that was deleted from its disk may be made anew, and a disk that is connected again may have another number.
   */
  check(): void {
    const disk = nearestDisk(this.#root);
    if (disk === this.#disk) return;
    const isAway = disk === null || disk === this.#below || !existsSync(this.#appFolder);
    if (this.#disk !== null && isAway) throw away();
    this.#note();
  }

  #note(): void {
    if (!existsSync(this.#root)) return;
    let place = realpathSync(this.#root);
    this.#disk = nearestDisk(place);
    while (nearestDisk(place) === this.#disk && dirname(place) !== place) place = dirname(place);
    const above = nearestDisk(place);
    this.#below = above === this.#disk ? null : above;
  }
}

/** That of the nearest folder that is there. */
function nearestDisk(path: string): number | null {
  const facts = statSync(path, { throwIfNoEntry: false });
  if (facts) return facts.dev;
  return dirname(path) === path ? null : nearestDisk(dirname(path));
}

/** Not what the system says of a path where nothing is: the disk may be back in a moment. */
function away(): Error {
  return Object.assign(new Error("The workspace's disk is away"), { code: 'ENODEV' });
}
