// The names of a run, and where the person is after it.
import { expect, it } from 'vitest';
import { captureCreateEntry, resolveCreateExit } from './entry-and-exit.ts';
import { doorKindOf, loggedFlowId, type RunShape, resolveStreamProfile } from './flow-ids.ts';

// The flow that is logged needs both names of a run. A folder edit with a spreadsheet has the
// profile "ai-folder-edit", which is a general one for page doors, so it becomes "sheet-ai". With
// pictures it stays "ai-folder-edit", because only the two picture flows are general for a picture
// door.
it.each<[RunShape, string]>([
  [{}, 'ai-create'],
  [{ contentIntent: 'form', visualFormat: 'presentation' }, 'deck-ai'],
  [{ folderEdit: true, visualFormat: 'spreadsheet' }, 'sheet-ai'],
  [{ folderEdit: true, contentIntent: 'images' }, 'ai-folder-edit'],
  [{ fileEdit: true, visualFormat: 'document' }, 'ai-edit-page'],
  [{ manual: 'image-ai', contentIntent: 'images', imageSubtype: 'infographic' }, 'infographic-ai'],
])('%j is logged as %s', (run, flow) => {
  expect(loggedFlowId(resolveStreamProfile(run), doorKindOf(run))).toBe(flow);
});

// Both sides begin in workspace "A". "starred" loses its folder, since only "files" keeps one, and
// an active workspace "B" leads to the hub.
it.each([
  [{ dest: 'files', at: 'a/x' }, {}, { kind: 'drive', dest: 'files', at: 'a/x' }],
  [{ dest: 'starred', at: 'a/x' }, {}, { kind: 'drive', dest: 'starred', at: null }],
  [{ filePath: 'a/x.html', dest: 'files' }, {}, { kind: 'file', path: 'a/x.html' }],
  [{ filePath: 'a/x.html' }, { activeWsId: 'B' }, { kind: 'hub' }],
  [{ fromFeed: true }, { buildFolder: 'a/new' }, { kind: 'feed' }],
  [{ fromFeed: true }, { buildFolder: 'a/new', finished: true }, { kind: 'folder', path: 'a/new' }],
])('begun at %j and ended with %j', (begun, end, exit) => {
  const entry = captureCreateEntry({ wsId: 'A', ...begun });
  expect(resolveCreateExit({ finished: false, activeWsId: 'A', entry, ...end })).toEqual(exit);
});
