import { expect, test } from 'vitest';
import { buildSignatureBlockWith, cleanRole, tabLine } from './signature-line.ts';

/** Parsed markup, as simple as it can be. */
interface El {
  tag: string;
  attributes: Record<string, string>;
  children: (El | string)[];
}

const el = (tag: string, attributes: Record<string, string>, ...children: (El | string)[]): El => ({
  tag,
  attributes,
  children,
});

const line = (root: El): string =>
  tabLine<El | string>(root, {
    isText: (node) => typeof node === 'string',
    textOf: (node) => node as string,
    isElement: (node) => typeof node !== 'string',
    attribute: (node, name) => (node as El).attributes[name] ?? null,
    tagName: (node) => (node as El).tag.toUpperCase(),
    children: (node) => (node as El).children,
  });

const build = (role: string): El =>
  buildSignatureBlockWith<El>(
    {
      createElement: (tag) => el(tag, {}),
      setAttribute: (node, name, value) => {
        node.attributes[name] = value;
      },
      setText: (node, text) => {
        node.children = [text];
      },
      append: (parent, ...children) => parent.children.push(...children),
    },
    role,
    'Signature',
  );

test('a document is its words and media; signatures and what the runtime writes are not part of it', () => {
  const chrome = { 'data-veskarune-overlay': 'x' };
  const tab = el(
    'section',
    {},
    el('p', {}, 'one\n ', el('b', {}, 'two'), el('img', { src: 'a.png' })),
    el('p', {}, 'e\u0301', el('span', { 'data-lx-field': 'page' }, '7')),
    el('div', chrome, 'tool', el('img', { src: 'b.png' })),
    build('Tenant'),
  );
  expect(line(tab)).toBe('one two \u00e9 [media:a.png]');
  expect(line(build('Tenant'))).toBe('Tenant Signature'.replace(' ', ''));
});

test('a role is one clean line', () => {
  expect(cleanRole(' The\n tenant\u202e ')).toBe('The tenant');
  expect(cleanRole('x'.repeat(100)).length).toBe(80);
  const shown = ({ children }: El) => (children[1] as El).children.map((span) => (span as El).children[0]);
  expect([shown(build('Tenant')), shown(build(' '))]).toEqual([['Tenant', 'Signature'], ['Signature']]);
});
