import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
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
