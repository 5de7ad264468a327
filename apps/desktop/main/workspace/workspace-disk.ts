// A workspace may lie on a disk that goes away. Its place can stay as an empty folder: what is made there meanwhile lies hidden below
// the disk once that is back, and nobody finds it.
import { existsSync, readdirSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../files/atomic-write.ts';

export class WorkspaceDisk {
  readonly #root: string;
  readonly #appFolder: string;
  /** The one on which the workspace was last seen; null until then. */
  #disk: number | null = null;
  /** The one that is found in its place while it is away; null where that can't be. */
  #below: number | null = null;
  /** The workspaces that earlier runs have found, in a file. */
  readonly #known: string | null;
  #isMissing: boolean;

  constructor(root: string, appDir: string, known: string | null = null) {
    this.#root = root;
    this.#appFolder = join(root, appDir);
    this.#known = known;
    this.#isMissing = readKnown(known).includes(root) && !this.#isFound();
    if (!this.#isMissing) this.#note();
  }

  /** An earlier run has found a workspace here, and nothing of it has been seen since: its disk is away, or somebody has deleted it all. */
  get isMissing(): boolean {
    if (this.#isMissing && this.#isFound()) this.#isMissing = false;
    return this.#isMissing;
  }

  /** The person wants an empty one in its place. */
  beginAnew(): void {
    this.#isMissing = false;
  }

  /** Notes for the next start what is here by now. */
  async remember(): Promise<void> {
    const known = readKnown(this.#known);
    if (this.#known && !known.includes(this.#root) && this.#isFound())
      await atomicWrite(this.#known, JSON.stringify([...known, this.#root]));
  }

  /** Its hidden folder alone may have been cleared away. */
  #isFound(): boolean {
    if (existsSync(this.#appFolder)) return true;
    try {
      return readdirSync(this.#root, { recursive: true }).some((name) => isHtmlName(String(name)));
    } catch {
      return false;
    }
  }

  /**
   * To be called before anything is made in the workspace, and before something counts as gone. Throws while its disk is away. A
   * workspace that was deleted from its disk may be made anew, and a disk that is connected again may have another number.
   */
  check(): void {
    if (this.isMissing) throw away();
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

function readKnown(path: string | null): string[] {
  try {
    const known: unknown = JSON.parse(readFileSync(path ?? '', 'utf8'));
    return Array.isArray(known) ? known.filter((one) => typeof one === 'string') : [];
  } catch {
    return [];
  }
}

/** Not what the system says of a path where nothing is: the disk may be back in a moment. */
function away(): Error {
  return Object.assign(new Error("The workspace's disk is away"), { code: 'ENODEV' });
}
