// The words by which a person would ask for their own files: "2024-03_Lease_Agreement_FINAL_v2.pdf" is "Lease Agreement".
import { speakName } from '#shared/asks/documents/holders/speak-name.ts';
import type { FindRow } from '#shared/asks/records/find-row.ts';

/** Each once. Private files are named to nobody who looks over a shoulder. */
export function wordsOfFiles(rows: readonly Pick<FindRow, 'name' | 'sensitive'>[]): string[] {
  const harmless = rows.filter(({ sensitive = [] }) => sensitive.length === 0);
  return [...new Set(harmless.flatMap(({ name }) => speakName(name) ?? []))];
}
