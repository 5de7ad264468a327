// Moves what is picked in the drive: one item or several, to a folder here or in another workspace.

import { type ReactNode, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { DriveItem } from '../model/drive-item.ts';
import type { DriveTreeInput } from '../model/listings.ts';
import type { MovePickHost } from './pick-sheet.tsx';

const PickSheet = lazyNamed(() => import('./pick-sheet.tsx'), 'PickSheet');

export interface MovePick {
  open(items: DriveItem[]): void;
  /** The sheet to draw, or null. */
  node: ReactNode;
}

/** `onDone` is called when a pick has set things moving. */
export function useMovePick(
  host: MovePickHost,
  input: DriveTreeInput,
  t: Translate,
  onDone: () => void,
): MovePick {
  const [items, setItems] = useState<DriveItem[] | null>(null);
  const node = items && (
    <PickSheet items={items} host={host} input={input} t={t} onDone={onDone} onClose={() => setItems(null)} />
  );
  return { open: setItems, node };
}
