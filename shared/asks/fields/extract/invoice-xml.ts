// Vietnamese electronic invoices are XML with a fixed set of tags: "NBan" is the seller, "NMua" the buyer.

import { Parser } from 'htmlparser2';
import type { DocumentText, FieldHit } from '../../records/doc-record.ts';
import { hasCheck, validateValue } from '../checks.ts';
import type { FieldDef } from '../field-table.ts';
import { normalizeValue, squash } from '../value-forms.ts';
import type { Block, FieldLine } from './blocks.ts';
import { scoreFor } from './score.ts';

const BLOCKS: Readonly<Record<string, Block>> = { NBan: 'seller', NMua: 'buyer' };
/**
 * Counts the texts that are kept, not their paths; whatever closes after the limit is dropped.
 */
const MOST_TEXTS = 5000;

/** The texts of an electronic invoice, by their tag and by its parent with it: "MST" and "NBan/MST". */
export function invoicePaths(xml: string): Record<string, string[]> {
  const paths = new Map<string, string[]>();
  const open: string[] = [];
  let text = '';
  let count = 0;
  const parser = new Parser(
    {
      // An opening tag clears the text gathered so far, so a tag with children keeps only what
      // follows its last child, mostly blanks that are trimmed away.
      onopentag(name) {
        open.push(name);
        text = '';
      },
      // The parser may hand over one text in several pieces, so they are joined until the tag
      // closes.
      ontext(piece) {
        text += piece;
      },
      onclosetag(name) {
        const value = text.trim();
        text = '';
        // Popped before the parent is read, so that the last open tag is the parent and not the
        // tag itself.
        open.pop();
        if (!value || count >= MOST_TEXTS) return;
        count++;
        const parent = open.at(-1);
        // "MST" inside "NBan" is stored under "MST" and "NBan/MST"; the root has no parent and
        // gets one path.
        for (const path of parent ? [name, `${parent}/${name}`] : [name]) {
          const texts = paths.get(path);
          if (texts) texts.push(value);
          else paths.set(path, [value]);
        }
      },
    },
    { xmlMode: true },
  );
  parser.end(xml);
  return Object.fromEntries(paths);
}

/** The hits that an electronic invoice gives, shown on the page where it prints them. */
export function xmlHits(def: FieldDef, doc: DocumentText, lines: readonly FieldLine[]): FieldHit[] {
  const { xml } = doc;
  if (!xml || !def.xmlTags) return [];
  // Own keys only, so that a tag called "constructor" doesn't find what objects inherit.
  const textsAt = (path: string): string[] => (Object.hasOwn(xml, path) ? xml[path]! : []);
  const ofParties = def.xmlTags.filter((tag) => tag.includes('/') && textsAt(tag).length > 0);
  // Tags with a parent win when one of them has a text; plain tags are the fallback.
  const tags = ofParties.length > 0 ? ofParties : def.xmlTags.filter((tag) => !tag.includes('/'));
  return tags.flatMap((tag) => {
    // A plain tag belongs to no block, but its party and bank are read from the seller.
    const parent = tag.includes('/') ? tag.split('/')[0]! : 'NBan';
    const block = tag.includes('/') ? (BLOCKS[parent] ?? null) : null;
    const party = def.partyBound ? squash(textsAt(`${parent}/Ten`)[0]) : '';
    const bank = def.id === 'bank.account' ? squash(textsAt(`${parent}/TNHang`)[0]) : '';
    return textsAt(tag).flatMap((raw): FieldHit[] => {
      // The order of these dates is fixed: "05/03/2024" is the fifth of March, whatever the lines
      // suggest.
      const value = normalizeValue(def, raw, 'dmy');
      if (value === undefined || !validateValue(def, value)) return [];
      const validated = hasCheck(def);
      return [
        {
          field: def.id,
          value,
          ...placeOf(raw.trim(), value, tag, block, lines),
          block,
          source: 'einvoice-xml',
          validated,
          score: scoreFor('einvoice-xml', { validated }),
          label: tag,
          ...(party && { partyName: party }),
          ...(bank && { bank }),
        },
      ];
    });
  });
}

function placeOf(
  raw: string,
  value: string,
  tag: string,
  block: Block | null,
  lines: readonly FieldLine[],
): Pick<FieldHit, 'line' | 'start' | 'end' | 'ctx'> {
  // A line marked for the other party is passed over, so a buyer's number isn't shown among the
  // seller's; unmarked lines are open to both.
  const line = lines.findIndex(
    (other) => (!block || !other.block || other.block === block) && other.text.includes(raw),
  );
  if (line >= 0) {
    const start = lines[line]!.text.indexOf(raw);
    return { line, start, end: start + raw.length };
  }
  // Where no line holds the raw text, the place counts within `ctx`: "NBan/MST: 0312345678" has
  // its value from 10 to 20.
  const ctx = `${tag}: ${value}`;
  return { line: -1, start: ctx.length - value.length, end: ctx.length, ctx };
}
