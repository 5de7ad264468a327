// A cell as people have written it, in SQL: without blanks around it, and none where it says that there is no value.
import { sqlName, sqlText } from './sql-text.ts';

const NO_VALUE = [
  // Excel writes "$-" and "-   €" for nothing.
  ...[
    '',
    '-',
    '–',
    '—',
    '--',
    '---',
    '$-',
    '£-',
    '-   €',
    '- €',
    'n/a',
    '#n/a',
    'na',
    'n.a.',
    'nan',
    'null',
    'none',
    'k.a.',
    'k. a.',
  ],
];

/** The same of a cell that has been read already. */
export function writtenText(cell: unknown): string | null {
  const text = String(cell ?? '').trim();
  return NO_VALUE.includes(text.toLowerCase()) ? null : text;
}

export function writtenCell(name: string): string {
  const cell = `trim(${sqlName(name)})`;
  return `CASE WHEN lower(${cell}) IN (${NO_VALUE.map(sqlText).join(', ')}) THEN NULL ELSE ${cell} END`;
}
