import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { copyDestinationTree, moveDestinations } from '../../files/move/destinations.ts';
import { FolderPicker } from '../../files/move/folder-picker.tsx';
import type { FolderEntry } from '../../model/folder-entry.ts';
import { folderPlaces } from '../../model/page-folder.ts';
import { PrivateMark } from './private-mark.tsx';

afterEach(async () => {
  activeWorkspace.set(null);
  await cleanup();
});

test.each([
  ['STANDARD', true, false, 'Only you'],
  ['STANDARD', true, true, 'Only those it is shared with'],
  ['STANDARD', false, true, ''],
  // There, everything is one's own.
  ['PERSONAL', true, false, ''],
])(
  'in a %s workspace, a folder (private: %s, shared: %s) is marked "%s"',
  async (kind, isPrivate, isShared, mark) => {
    activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind } as WorkspaceSummary);
    const { container } = await render(<PrivateMark item={{ isPrivate, isShared }} t={t} />);
    expect(container.textContent).toBe(mark);
  },
);

test('whoever chooses where something goes sees which folders only some people can open', async () => {
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Quay', kind: 'STANDARD' } as WorkspaceSummary);
  const nodes = [{ name: 'Deep', type: 'folder' as const, path: 'ws/Diary/Deep' }];
  const folders = [
    { name: 'Diary', path: 'ws/Diary', accessScope: 'PRIVATE', tree: nodes },
    { name: 'Plans', path: 'ws/Plans', accessScope: 'OPEN', tree: [] },
  ] as unknown as FolderEntry[];
  const none = () => {};
  for (const tree of [
    moveDestinations(folderPlaces({ wsSlug: 'ws', folders }), 'ws', []),
    copyDestinationTree(folders),
  ]) {
    const { container, unmount } = await render(
      <FolderPicker
        tree={tree}
        rootLabel="Quay"
        value={null}
        confirmVerb="Move"
        onPick={none}
        onCancel={none}
      />,
    );
    const rows = [...container.querySelectorAll('[role="option"]')].map((row) => row.textContent);
    expect(rows).toEqual(['DiaryOnly you', 'Plans']);
    await unmount();
  }
});
