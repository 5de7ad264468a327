import type { FindRow } from '#shared/asks/records/find-row.ts';

/** The files among which a cited one is looked at: the first list that has it. Null for one that nobody knows. */
export function chatViewList(
  ref: string,
  lists: readonly (readonly FindRow[])[],
  name?: string,
): { rows: FindRow[]; index: number } | null {
  for (const rows of lists) {
    const index = rows.findIndex((row) => row.ref === ref);
    if (index >= 0) return { rows: [...rows], index };
  }
  return name ? { rows: [{ ref, name, folder: '', kind: '', sizeBytes: 0, modifiedAt: '' }], index: 0 } : null;
}
