// The edits of the repair panel, from its fields.
import type { RepairEdit } from '#shared/service/admin/repair.ts';

export interface EditFields {
  find: string;
  replace: string;
  /** Empty for all places. */
  count: string;
}

export const NO_EDIT: EditFields = { find: '', replace: '', count: '' };

/** What is sent, or why that isn't possible. A blank is something to find. */
export function editsToSend(fields: readonly EditFields[]): RepairEdit[] | string {
  const meant = fields.filter(({ find }) => find !== '');
  if (meant.length === 0) return 'Add at least one edit with a non-empty "find".';
  const isCount = (count: string) =>
    /^\d+$/.test(count) && Number(count) >= 1 && Number.isSafeInteger(Number(count));
  if (meant.some(({ count }) => count.trim() !== '' && !isCount(count.trim())))
    return 'A count is a whole number from 1. Leave it empty for all places.';
  return meant.map(({ find, replace, count }) => ({
    find,
    replace,
    ...(count.trim() && { count: Number.parseInt(count, 10) }),
  }));
}
