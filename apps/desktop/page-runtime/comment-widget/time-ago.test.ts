import { expect, test } from 'vitest';
import { setToolStrings } from '../core/tool-kit/tool-strings.ts';
import { timeAgo } from './time-ago.ts';

test('an age is told in the language of the words around it', () => {
  const now = Date.parse('2026-05-04T12:00:00Z');
  const ago = () => timeAgo('2026-05-04T09:00:00Z', now);
  setToolStrings({ language: 'de', 'comments.now': 'now' });
  expect(ago()).toBe('3h ago');
  setToolStrings({ 'comments.now': 'jetzt' });
  expect(ago()).toContain('vor 3');
});
