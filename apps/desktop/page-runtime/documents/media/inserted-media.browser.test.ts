import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../../editing/written-page.ts';
import { handleMediaCommand } from './media-commands.ts';

/** Where the line with the caret stands, the command, and what is in the document when two words have been typed. */
test.each([
  ['an empty line', '<p>^<br></p><h2>Next</h2>', 'insertImage', 'a.png', ['', 'on', 'Next']],
  ['a line', '<p>one^</p><p>two</p>', 'insertVideo', 'a.mp4', ['one', '', 'on', 'two']],
  [
    'a line before an empty one',
    '<p>one^</p><p><br></p><p>two</p>',
    'insertAudio',
    'a.mp3',
    ['one', '', 'on', 'two'],
  ],
])('behind %s, what was put in is followed by a line to write in', async (_, start, command, value, lines) => {
  const page = openPage(start);
  handleMediaCommand({ command, value });
  await vi.waitFor(() => expect(page.tab.querySelector('img, video, audio')).not.toBeNull());
  await userEvent.keyboard('on');
  expect([...page.tab.children].map((el) => el.textContent)).toEqual(lines);
  performUndo();
  performUndo();
  expect(page.shown().replace('^', '')).toBe(start.replace('^', ''));
});
