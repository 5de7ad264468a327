// Files such as people have, for the kit page and for tests.
import type { FindRow } from '#shared/asks/records/find-row.ts';

/**
 * Builds file rows from a name, a folder and a few facts, and a ready list of them. What isn't
 * given is derived from the name: the ref, the kind by its ending, and the size by its length.
 * Ages are counted back from the moment a row is made, which for the ready list is when the module
 * loads.
 */
const DAY = 86_400_000;

/** `days` ago, counted from now: rows are always of about the same age. */
export function sampleRow(
  name: string,
  folder: string,
  more: Partial<FindRow> & { days?: number } = {},
): FindRow {
  // `days` is taken out here so that it doesn't end up as a field of the row.
  const { days = 3, ...facts } = more;
  // The facts come last and so override whatever was derived. "Payslip 2025-11.pdf" has 19
  // characters: its ref is "payslip-2025-11-pdf" and its size 48,000 + 19 × 7,300 = 186,700 bytes.
  return {
    ref: name.replace(/\W+/g, '-').toLowerCase(),
    name,
    folder,
    kind: KINDS[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'text',
    sizeBytes: 48_000 + name.length * 7_300,
    modifiedAt: new Date(Date.now() - days * DAY).toISOString(),
    score: 0.8,
    ...facts,
  };
}

/**
 * Must stand above `SAMPLE_ROWS`, whose rows look up their kind while the module loads. Keys are
 * in lower case, as the lookup is; an ending that isn't here gives "text".
 */
const KINDS: Readonly<Record<string, string>> = {
  pdf: 'pdf',
  jpg: 'image',
  png: 'image',
  heic: 'image',
  mov: 'video',
  mp4: 'video',
  m4a: 'audio',
  docx: 'doc',
  html: 'page',
  xlsx: 'sheet',
  pptx: 'slides',
  zip: 'archive',
};

export const SAMPLE_ROWS: readonly FindRow[] = [
  sampleRow('Lease Hafenstraße 12, signed.pdf', 'Documents/Flat', {
    days: 40,
    snippet: 'between Ben Okafor and Rossi Immobilien, signed on 3 March',
    why: [{ k: 'name', terms: ['lease', 'signed'] }],
  }),
  sampleRow('Lease draft.docx', 'Documents/Flat', { days: 52, why: [{ k: 'name', terms: ['lease'] }] }),
  sampleRow('Offer Harbour Studio.html', 'Lumivex/Clients', {
    days: 1,
    snippet: 'We are glad to offer you the second floor',
    why: [{ k: 'content', terms: ['offer'] }],
  }),
  sampleRow('Payslip 2025-11.pdf', 'Documents/Pay', { days: 30, sensitive: ['salary'] }),
  sampleRow('Payslip 2025-12.pdf', 'Documents/Pay', { days: 2, sensitive: ['salary'] }),
  sampleRow('Budget 2026.xlsx', 'Lumivex', { days: 6 }),
  sampleRow('Team on the beach.jpg', 'Pictures/Đà Nẵng', { days: 120, look: { tags: ['beach', 'people'] } }),
  sampleRow('IMG_2041.heic', 'Pictures/Camera', { days: 121, look: { tags: ['sea', 'sunset'] } }),
  sampleRow('Roof walk-through.mov', 'Videos', {
    days: 15,
    durS: 94,
    av: { said: { text: 'here the water comes in' } },
  }),
  sampleRow('采购合同.pdf', 'Documents/Suppliers', { days: 200 }),
  sampleRow('عقد الإيجار.docx', 'Documents/Flat', { days: 300 }),
  sampleRow('Old backup.zip', 'Archive', { days: 700, drive: 'Blue disk', away: true }),
];
