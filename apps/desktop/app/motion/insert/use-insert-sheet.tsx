// Opens the sheet from which one of the person's explainers goes into the open page, or a new one is made for it.
import { type ReactNode, Suspense } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import type { ListedExplainer } from '#shared/service/explainers.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { createStore, useStore } from '../../core/store.ts';
import { aboutPrefill } from './labels.ts';

/**
 * `current` and `selected` are asked once, when the sheet opens; `insertHere` and `makeOne` are
 * called only after it has closed.
 */
export interface InsertSheetHost {
  current(): { filePath: string; html: string } | null;
  selected(): { text: string; tag: string; eleId: string | null } | null;
  insertHere(item: ListedExplainer, anchorEleId: string | null): void;
  makeOne(about: string, hostPath: string, anchorEleId: string | null): void;
}

/**
 * A snapshot from the moment of opening: selecting something else while the sheet is open doesn't
 * move the place of insertion.
 */
interface SheetState {
  hostPath: string;
  workspace: string;
  prefill: string;
  anchorEleId: string | null;
}

const InsertExplainerSheet = lazyNamed(() => import('./insert-sheet.tsx'), 'InsertExplainerSheet');
/**
 * Lives outside any component, so `openInsertSheet` can be called without a hook; whichever
 * component uses the hook below draws the sheet.
 */
const openedSheet = createStore<SheetState | null>(null);

/** Without an open page nothing happens. */
export function openInsertSheet(host: InsertSheetHost): void {
  const page = host.current();
  if (!page) return;
  // With nothing selected, the empty text and tag make `aboutPrefill` fall back to the page's
  // first heading or its title.
  const { text = '', tag = '', eleId = null } = host.selected() ?? {};
  openedSheet.set({
    hostPath: page.filePath,
    workspace: segmentsOf(page.filePath)[0] ?? '',
    prefill: aboutPrefill(text, tag, page.html),
    anchorEleId: eleId,
  });
}

export function useInsertExplainerSheet(host: InsertSheetHost): { open(): void; element: ReactNode } {
  const sheet = useStore(openedSheet);
  const close = () => openedSheet.set(null);
  const element = sheet && (
    <Suspense>
      <InsertExplainerSheet
        workspace={sheet.workspace}
        prefill={sheet.prefill}
        onClose={close}
        onInsert={(item) => {
          // Emptying the store doesn't touch `sheet` in this closure, so the anchor can still be
          // read on the next line.
          close();
          host.insertHere(item, sheet.anchorEleId);
        }}
        onMake={(about) => {
          // The path comes from the snapshot, so the explainer is made for the page from which the
          // sheet was opened, even if another one is current by now.
          close();
          host.makeOne(about, sheet.hostPath, sheet.anchorEleId);
        }}
      />
    </Suspense>
  );
  return { open: () => openInsertSheet(host), element };
}
