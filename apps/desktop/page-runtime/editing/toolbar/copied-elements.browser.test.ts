import { beforeEach, expect, test } from 'vitest';
import { undoManager } from '../../core/history/undo-history.ts';
import { COPY_COMMANDS } from './copied-elements.ts';

beforeEach(() => {
  document.body.innerHTML = `
    <main><h2 id="a" data-lumivex-ele-id="e1">Plan</h2><p>Words</p><ul><li>One</li><li>Two</li></ul></main>`;
});

const run = (command: string, value: string) => COPY_COMMANDS[command]!({ command, value });
const page = () => document.querySelector('main')!.innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, '');

test('a copied heading is pasted behind another element, as an element of its own, and undone in one step', () => {
  const before = page();
  run('copyElement', 'h2');
  run('pasteElement', 'p');
  expect(page()).toContain('<p>Words</p><h2>Plan</h2>');
  const ids = [...document.querySelectorAll('h2')].map((el) => el.getAttribute('data-lumivex-ele-id'));
  expect(new Set(ids).size).toBe(2);
  undoManager.undo();
  expect(page()).toBe(before);
});

test('a copied row joins the list that it is pasted into, and has one of its own elsewhere', () => {
  run('copyElement', 'li');
  run('pasteElement', 'li:last-child');
  run('pasteElement', 'h2');
  expect(page()).toContain('<li>Two</li><li>One</li></ul>');
  expect(page()).toContain('Plan</h2><ul><li>One</li></ul>');
});
