// Where an open text file is by now: it can get another name while somebody writes in it, and another file its old one.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { PAGE_FOUND_EVENT, type PageFound, sendWindowEvent } from '../../../core/window-events.ts';
import { lastingIdOf, pathByNow } from '../../files/path-by-now.ts';

export class TextPlace {
  filePath: string;
  lastingId?: string;

  constructor(filePath: string) {
    this.filePath = filePath;
  }

  /** On this computer, files get no other name without a word. */
  async lookUp(): Promise<void> {
    const { filePath } = this;
    this.lastingId = undefined;
    const id = isLocalContext() ? undefined : await lastingIdOf(filePath);
    if (filePath === this.filePath) this.lastingId = id;
  }

  moveTo(path: string): void {
    const isKnownThere = this.lastingId && segmentsOf(path)[0] === segmentsOf(this.filePath)[0];
    this.filePath = path;
    // Another workspace knows it by another id.
    if (!isKnownThere) void this.lookUp();
  }

  /** Goes where the file is, which may have got another name while nobody could tell. */
  async follow(): Promise<void> {
    const { filePath } = this;
    const newPath = await pathByNow(this);
    if (newPath && newPath !== filePath && this.filePath === filePath) this.foundAt(newPath);
  }

  /** Somebody else has given it another name: all that this window has of it goes along. */
  foundAt(newPath: string): void {
    sendWindowEvent(PAGE_FOUND_EVENT, { filePath: this.filePath, newPath } satisfies PageFound);
    this.filePath = newPath;
  }
}
