// For tests: the shell's side of one open page, in a window of its own. The line to the service and the page's frame are
// the test's.
import { session } from '../../../core/session/session.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { createSyncClient } from '../../../editor/sync/sync-client.ts';
import type { SyncSocket } from '../../../editor/sync/sync-socket.ts';
import { loadForDrawn } from '../../../page-copy/land-frame-report.ts';
import { installPageEdits, openPageCopy } from '../changes/page-copy.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { livePage, setLivePage } from '../live-page.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { installPageRoom } from './install-page-room.ts';
import * as pageRoom from './page-room.ts';

// It comes in no time that the test's clock knows.
await loadForDrawn(true);

let opening = 0;

export function startShell(line: SyncSocket, toFrame: (channel: string, args: unknown[]) => void): void {
  const frame = document.createElement('iframe') as FrameTarget;
  frame.setAttribute('sandbox', '');
  frame.isReady = true;
  frame.send = (channel, ...args) => toFrame(channel, args);
  document.body.append(frame);
  setEditorFrame(frame);
  window.veskarune = { writeFile: async () => ({ success: true }) } as never;
  session.set({ user: { id: 'me', displayName: 'Me', email: null }, authChecked: true });
  installPageEdits();
  installPageRoom(async () => [createSyncClient(() => line), pageRoom]);
}

export function openPage(content: string): void {
  const file: OpenFile = {
    opening: ++opening,
    openedAt: 0,
    filePath: `ws/${opening}.html`,
    fileName: `${opening}.html`,
    content,
    isDirty: false,
    permissions: { write: true },
    effectiveRole: 'OWNER',
    isSystemGenerated: false,
  };
  setLivePage(openPageCopy(file, null));
  openFile.set(file);
  pageIdentity.set({ pageId: String(opening), publicId: null });
}

/** The service knows it by another id from now on. */
export function renamePage(): void {
  const { pageId } = pageIdentity.get();
  pageIdentity.set({ pageId: null, publicId: null });
  pageIdentity.set({ pageId: `${pageId}-renamed`, publicId: null });
}

export function closePage(): void {
  setLivePage(null);
  openFile.set(null);
  pageIdentity.set({ pageId: null, publicId: null });
}

export function pageText(): string {
  return livePage()!.text();
}

export { takeFrameReport };
