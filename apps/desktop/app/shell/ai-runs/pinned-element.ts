// The element of the open page that Vyr's panel stays about, until the person lets go of it, leaves the page or closes the panel.
import type { SelectionSnapshot } from '../../ai-partner/panel/element-now.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { createStore, useStore } from '../../core/store.ts';
import type { PinnedElement } from '../../editor/frame/menu-actions.ts';
import { openFile } from '../open-page/open-file.ts';

const pinned = createStore<{ element: SelectionSnapshot; opening: number } | null>(null);

export function pinElement({ tagName, cssSelector, outerHTML }: PinnedElement): void {
  const opening = openFile.get()?.opening;
  if (opening === undefined) return;
  pinned.set({ element: { tagName, cssSelector, outerHTML, attributes: {} }, opening });
  openOverlay('aiPanel');
}

export function unpinElement(): void {
  pinned.set(null);
}

export function usePinnedElement(): SelectionSnapshot | null {
  const opening = useStore(openFile, (file) => file?.opening);
  const now = useStore(pinned);
  return now && now.opening === opening ? now.element : null;
}
