/*
 * Checks the cleaning of a role and the lines of a signature block, which is built through four
 * callbacks into plain objects, so that no DOM is needed.
 */
import { expect, test } from 'vitest';
import { buildSignatureBlockWith, cleanRole } from './signature-line.ts';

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

const build = (role: string): El =>
  buildSignatureBlockWith<El>(
    {
      createElement: (tag) => el(tag, {}),
      setAttribute: (node, name, value) => {
        node.attributes[name] = value;
      },
      setText: (node, text) => {
        // Replaces the children, so a text set twice would not pile up.
        node.children = [text];
      },
      append: (parent, ...children) => parent.children.push(...children),
    },
    role,
    'Signature',
  );

test('a role is one clean line', () => {
  expect(cleanRole(' The\n tenant\u202e ')).toBe('The tenant');
  expect(cleanRole('x'.repeat(100)).length).toBe(80);
  // Reads the first child of each span in the block's second child. A blank role leaves no span of
  // its own, only the label.
  const shown = ({ children }: El) => (children[1] as El).children.map((span) => (span as El).children[0]);
  expect([shown(build('Tenant')), shown(build(' '))]).toEqual([['Tenant', 'Signature'], ['Signature']]);
});
