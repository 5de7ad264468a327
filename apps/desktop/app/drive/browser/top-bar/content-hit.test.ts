import { expect, test } from 'vitest';
import { contentLocation, MARK_END, MARK_START, snippetContext } from './content-hit.ts';

/** A snippet with its found words in brackets, and back. */
const marked = (text: string): string => text.replace('[', MARK_START).replace(']', MARK_END);
const line = (text: string, options = {}): string | null => {
  const context = snippetContext(marked(text), options);
  return context && `${context.before}[${context.match}]${context.after}`;
};

test.each([
  ['no marks at all', null],
  ['only a [start', null],
  ['nothing [  ] inside', null],
  ['We met\n in [ Rome ] again ', 'We met in [Rome] again'],
  ['Last year in the spring we met in [Rome]', '…the spring we met in [Rome]'],
  [`in [Rome] ${'seven days '.repeat(8)}`, `in [Rome] ${'seven days '.repeat(5).trim()}…`],
])('%j reads %j', (snippet, expected) => {
  expect(line(snippet)).toBe(expected);
  expect(line(snippet)?.length ?? 0).toBeLessThanOrEqual(68 + '[]…'.length);
});

test.each([
  ['ws/home.html', 'home', {}, '', false],
  ['ws/Trips/Japan/index.html', 'Japan', {}, 'Trips', true],
  ['ws/My%20trips/100%/a.html', 'a', {}, 'My trips / 100%', false],
  ['other/a.html', 'a', { isExternal: true, workspaceName: 'Team' }, 'Team', false],
  ['other/Plans/a.html', 'a', { isExternal: true, workspaceName: 'Team' }, 'Team / Plans', false],
])('%s lies in its folders', (path, name, more, where, mainPage) => {
  expect(contentLocation({ path, ...more }, name)).toEqual({ where, mainPage });
});
