// What was copied to another workspace belongs to whoever has the copy: its forms collect there, and its cards take bookings there.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { withBookingsOf } from '#shared/page/making/booking-template.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import { pagesIn } from '../../desktop/main/workspace/carried-references.ts';
import { rewritePage } from '../../desktop/main/workspace/followed-references.ts';
import { bookingsOf } from '../booking/bookings.ts';
import type { Place } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { separateForms } from './dataset-book.ts';

/** A page that somebody had saved on their computer may be another one's copy, from any of the workspaces. Never fails. */
export async function separateUploaded(
  workspace: Workspace,
  rel: string,
  workspaces: readonly Workspace[],
): Promise<void> {
  if (!isHtmlName(rel)) return;
  try {
    // Most pages ask nothing, and there may be many workspaces.
    if (!/lk_|write.?key/i.test(await workspace.store.read(rel))) return;
    for (const from of workspaces) await separateForms(workspace, rel, from);
  } catch (error) {
    console.warn('[forms] of an uploaded page not told apart:', codeOf(error) ?? 'failed');
  }
}

/** `person` has copied it. Never fails. */
export async function settleCopy(
  from: Workspace,
  { workspace: to, rel }: Place,
  person: string | null,
): Promise<void> {
  try {
    await separateForms(to, rel, from, person);
  } catch (error) {
    console.warn('[forms] of a copy not told apart:', codeOf(error) ?? 'failed');
  }
  const isTheirs = (card: string) =>
    card === from.id || card === from.slug || bookingsOf(from).withPublicId(card) !== undefined;
  for (const page of await pagesIn({ store: to.store, rel })) {
    const isChanged = await rewritePage(to.store, page, (html) => withBookingsOf(html, to.id, isTheirs));
    // Nobody goes back to taking bookings for the other business.
    if (isChanged) await to.store.versions.dropped(page);
  }
}
