// Whether the sidebar shows. Beside the drive it does and beside a page it doesn't, until the person says otherwise;
// each choice is kept. In a narrow window it is a drawer, which is closed until it is asked for.
import { useMedia } from '../../core/kit/media-query.ts';
import { createStore, useStore } from '../../core/store.ts';
import { isDriveNav } from '../../drive/places/drive-switches.ts';
import { keepChoice, readChoice } from '../../drive/tree/tree-choices.ts';

export type SidebarPlace = 'drive' | 'page' | 'drawer';

const NARROW = '(max-width: 860px)';

export const sidebarVisible = createStore<Readonly<Record<SidebarPlace, boolean>>>({
  drive: readChoice('drive') !== '0',
  page: isKeptBesidePages(),
  drawer: false,
});

/** Where the sidebar stands now, and whether it shows there. */
export function useSidebar(isOnDrive: boolean): { at: SidebarPlace; isShown: boolean } {
  const isNarrow = useMedia(NARROW);
  const at = isNarrow ? 'drawer' : isOnDrive ? 'drive' : 'page';
  return { at, isShown: useStore(sidebarVisible, (shown) => shown[at]) };
}

/** For now only. */
export function showSidebar(at: SidebarPlace, isShown: boolean): void {
  sidebarVisible.update((shown) => (shown[at] === isShown ? shown : { ...shown, [at]: isShown }));
}

/** The person's own choice. */
export function toggleSidebar(at: SidebarPlace): void {
  const isShown = !sidebarVisible.get()[at];
  showSidebar(at, isShown);
  if (at !== 'drawer') keepChoice(at, isShown ? '1' : '0');
}

/** Without the drive's navigation, the tree is the way to everything. */
export function isKeptBesidePages(): boolean {
  const kept = readChoice('page');
  return kept ? kept === '1' : !isDriveNav();
}
