// Whether the sheet of what goes without asking is open, and what it brings forward.
import { createStore } from '../../../core/store.ts';

export interface SheetState {
  open: boolean;
  /** The id of a rule, or "said" for the field in which rules are said. */
  focus: string | null;
  /** Each opening is a fresh sheet. */
  n: number;
}

const sheet = createStore<SheetState>({ open: false, focus: null, n: 0 });

export const withoutAskingSheet = {
  get: sheet.get,
  subscribe: sheet.subscribe,
  open: (focus: SheetState['focus']) => sheet.update(({ n }) => ({ open: true, focus, n: n + 1 })),
  close: () => sheet.update((state) => ({ ...state, open: false })),
};

/** How many screens are there that can show the sheet. A door to it stands only where there is one. */
export const sheetHosts = createStore(0);
