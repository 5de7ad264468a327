import { afterEach, expect, test, vi } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { livePageCopy } from '../open-page/changes/page-copy.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { NO_REVISION, setRoomKeeper } from '../open-page/together/kept-by-room.ts';
import { pageEdits } from './page-edit.ts';
import { serveForTest } from './test-service.ts';

const PLAN = 'w/fair/plan.html';

afterEach(async () => {
  setRoomKeeper(null);
  await closeOpenFile({ discard: true });
  vi.unstubAllGlobals();
});

test('a part of a shared page gets its id without a file being written over what others type there', async () => {
  serveForTest({ [PLAN]: '<!doctype html><html><head></head><body><p>Ours</p></body></html>' });
  await handleOpenFilePath(PLAN);
  const page = livePageCopy()!;
  setRoomKeeper(async () => 'stored');
  page.saved = { ...page.saved, revision: NO_REVISION };
  const id = page.copy.source.current!.doc.querySelector('p')!.getAttribute(ELEMENT_ID_ATTR)!;
  expect(page.saved.text).not.toContain(id);
  const write = vi.spyOn(window.veskarune, 'writeFile');
  expect(await pageEdits.host.prepare([id])).toContain(`"${id}"`);
  expect([write.mock.calls.length, page.text()]).toEqual([0, expect.stringContaining(`"${id}"`)]);
});
