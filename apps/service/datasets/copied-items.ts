// What was copied to another workspace belongs to whoever has the copy: its forms collect there, and its cards take bookings there.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { withBookingsOf } from '#shared/page/making/booking-template.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import { whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import { forgetVersions } from '../../desktop/main/private-share/followed-writers.ts';
import { pagesIn } from '../../desktop/main/workspace/carried-references.ts';
import { rewritePage } from '../../desktop/main/workspace/followed-references.ts';
import { bookingsOf } from '../booking/bookings.ts';
import { whoLooks } from '../sharing/seen-store.ts';
import type { Place } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { separateForms } from './dataset-book.ts';

/**
 * A page that somebody had saved on their computer may be another one's copy, from any of the workspaces; its cards, from any that they
 * belong to. Never fails.
 */
export async function separateUploaded(
  workspace: Workspace,
  rel: string,
  workspaces: readonly Workspace[],
): Promise<void> {
  if (!isHtmlName(rel)) return;
  const pageNow = workspace.store.following(rel);
  try {
    // Most pages ask nothing, and there may be many workspaces.
    const html = await whereItIs(workspace.store, pageNow, (page) => workspace.store.read(page));
    const asks = /lk_|write.?key/i.test(html);
    for (const from of asks ? workspaces : []) await separateForms(workspace, pageNow(), from);
  } catch (error) {
    console.warn('[forms] of an uploaded page not told apart:', codeOf(error) ?? 'failed');
  }
  const person = whoLooks();
  const others = workspaces.filter((one) => one !== workspace && (!person || one.roles[person]));
  await takeBookingsHere(workspace, pageNow, others);
}

/** `person` has copied it, and may give it another name meanwhile. Never fails. */
export async function settleCopy(
  from: Workspace,
  { workspace: to, rel }: Place,
  person: string | null,
): Promise<void> {
  const itemNow = to.store.following(rel);
  try {
    await separateForms(to, rel, from, person);
  } catch (error) {
    console.warn('[forms] of a copy not told apart:', codeOf(error) ?? 'failed');
  }
  const pages = await whereItIs(to.store, itemNow, (now) => pagesIn({ store: to.store, rel: now }));
  for (const pageNow of pages.map((page) => to.store.following(page)))
    await takeBookingsHere(to, pageNow, [from]);
}

/** The page's cards that took bookings for one of those workspaces take them for the one that it lies in. */
async function takeBookingsHere(
  { id, store }: Workspace,
  pageNow: () => string,
  before: readonly Workspace[],
): Promise<void> {
  const isTheirs = (card: string) =>
    before.some(
      (from) => card === from.id || card === from.slug || bookingsOf(from).withPublicId(card) !== undefined,
    );
  let isChanged = false;
  await whereItIs(store, pageNow, async (page) => {
    isChanged = (await rewritePage(store, page, (html) => withBookingsOf(html, id, isTheirs))) || isChanged;
    // Nobody goes back to taking bookings for the other business.
    if (isChanged) await forgetVersions(store, page);
  });
}
