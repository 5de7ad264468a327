import { expect, test } from 'vitest';
import { caretRect } from './caret-clearance.ts';

test('the caret of an empty line is known, and one between two blocks is nowhere: nothing scrolls after it', () => {
  document.body.innerHTML = '<div style="line-height:20px"><p>Long text</p><p><br></p></div>';
  const [host, , empty] = [document.querySelector('div')!, ...document.querySelectorAll('p')];
  const selection = getSelection()!;
  selection.collapse(empty!, 0);
  expect(caretRect(selection)?.height).toBe(20);
  selection.collapse(host, 1);
  expect(caretRect(selection)).toBeNull();
});
