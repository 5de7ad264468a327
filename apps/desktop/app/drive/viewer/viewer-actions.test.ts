/*
 * Runs `viewerActions` over a table of files and hosts, and compares the whole bar as one string,
 * so that which buttons there are, their order and their variants are checked together. A row
 * gives only what differs from a file that may be edited and a host that offers nothing.
 */
import { expect, test } from 'vitest';
import { type ViewerActionInput, viewerActions } from './viewer-actions.ts';

const MAKES = { openDoc: true, openSheet: true };
const ALL = { editSource: true, convert: true, publish: true, share: true, askAi: true };

// "*" marks the primary action, "~" one in the look of the AI.
test.each<[string, Partial<ViewerActionInput>, string]>([
  ['a file with nothing on offer', { kind: 'archive' }, '*download'],
  ['a published kind', { kind: 'image', has: { publish: true, share: true } }, 'download share *publish'],
  [
    'a spreadsheet',
    { kind: 'sheet', has: { ...MAKES, share: true, publish: true } },
    'download share publish *open-sheet',
  ],
  ['a spreadsheet for reading', { kind: 'sheet', canEdit: false, has: MAKES }, '*download'],
  ['a text for reading', { kind: 'text', canEdit: false, has: { editSource: true } }, 'download *edit-source'],
  ['a text that serves a page', { kind: 'text', has: ALL, supportingFile: true }, 'download share *publish'],
  ['a PDF', { kind: 'pdf', has: { convert: true }, rewriteAs: 'page' }, 'download *convert-page'],
  ['a PDF with words', { kind: 'pdf', has: MAKES }, 'download *open-doc'],
  [
    'a document',
    { kind: 'doc', has: { ...MAKES, convert: true, askAi: true }, rewriteAs: 'page' },
    'download ask-ai ~convert-page *open-doc',
  ],
  [
    'a body with its own button',
    { kind: 'archive', has: { share: true }, bodyOwnsPrimary: true },
    'download share',
  ],
])('%s', (_, input, expected) => {
  // The row is spread last, so it wins over the defaults. Its `has` replaces the empty one whole.
  const actions = viewerActions({ kind: 'file', canEdit: true, has: {}, ...input });
  // A ghost has no mark: "download ask-ai ~convert-page *open-doc" is two ghosts, one AI button
  // and the primary one. `collapse` isn't compared.
  const marks = { primary: '*', ai: '~', ghost: '' };
  expect(actions.map(({ id, variant }) => marks[variant] + id).join(' ')).toBe(expected);
});
