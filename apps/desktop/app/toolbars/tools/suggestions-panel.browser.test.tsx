/*
 * Drives the suggestions panel by keyboard against a played page: `tell` reports the list that a
 * page would send, and `at` reads which suggestion and which button have the focus. After each
 * answer the test reports a shorter list and expects the focus on the same kind of button in the
 * row that moved up.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { SuggestionRow } from '#shared/documents/suggestion-marks.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import type { DocumentToolProps } from './document-tools.tsx';
import { followInput } from './keyboard-inside.ts';
import { SuggestionsPanel } from './suggestions-panel.tsx';

test('who goes through the suggestions by key answers one at a time, and never all by accident', async () => {
  const end = followInput();
  await userEvent.keyboard('{Shift}');
  const props = { page: { canEdit: true }, onClose() {} } as unknown as DocumentToolProps;
  const screen = await render(<SuggestionsPanel {...props} />);
  const tell = (...texts: string[]) => {
    const suggestions = texts.map(
      (text) => ({ id: text, kind: 'ins', text, by: 'Ada', at: '' }) as SuggestionRow,
    );
    takeFrameReport('doc:ui', { suggestions });
  };
  const at = () => {
    const { activeElement: button } = document;
    return [button?.closest('li')?.querySelector('ins')?.textContent, button?.textContent];
  };
  tell('one', 'two', 'three', 'four');
  await expect.poll(at).toEqual(['one', 'Accept']);
  await screen.getByRole('button', { name: 'Reject', exact: true }).nth(1).element().focus();
  await userEvent.keyboard('{Enter}');
  // "two" was rejected in row 1, where "three" now stands, so its Reject has the focus.
  tell('one', 'three', 'four');
  await expect.poll(at).toEqual(['three', 'Reject']);
  await screen.getByRole('button', { name: 'Accept', exact: true }).nth(2).element().focus();
  await userEvent.keyboard('{Enter}');
  tell('one', 'three');
  // "four" was accepted in row 2, which is gone. The focus falls back to the last row, "three",
  // and never to the button that accepts all.
  await expect.poll(at).toEqual(['three', 'Accept']);
  end();
});
