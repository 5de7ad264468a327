// What can be done with the items of the drive: by their menus, by dragging them, and by keys. What an item's menu doesn't
// offer, no key does.

import type { KeyboardEvent } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { isPhone } from '../../../core/kit/use-phone.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { DriveItem } from '../../model/drive-item.ts';
import { driveItemName } from '../../model/page-names.ts';
import { isTakenBack } from '../list-keyboard.ts';
import { canDropInto } from '../list-row.tsx';
import { type ExplainerMenu, type RowActions, rowMenuRows } from '../menu/row-menu.tsx';
import { offersAct, rowMenuFacts, rowMenuPlan } from '../menu/row-menu-plan.ts';
import type { MovePickHost } from '../pick-sheet.tsx';
import type { Selection } from './selection.ts';

/**
 * A truthy answer from `genLockFor` means that the path is locked: it takes no drops and isn't
 * moved by one.
 */
export interface ItemActsHost extends Pick<MovePickHost, 'onMove' | 'genLockFor'> {
  canTransferToWorkspace?: boolean;
  explainerMenu?: ExplainerMenu | null;
  /** Settles to false when the person thought better of it. */
  onTrashMany?(items: DriveItem[]): Promise<boolean>;
}

interface ActedOn {
  /** Those that are listed. */
  items: readonly DriveItem[];
  selection: Selection;
  isTrash: boolean;
  /** What runs the entries of the menus. */
  actions: RowActions;
}

export interface ItemActs {
  menuRows(item: DriveItem): DriveMenuItem[];
  offers(item: DriveItem, action: 'move' | 'rename' | 'trash'): boolean;
  dropInto(paths: string[], folder: string): void;
  trashMany(items: DriveItem[]): Promise<void>;
  onKeyDown(event: KeyboardEvent<HTMLElement>): void;
  /** For a key that nothing in the window has the keyboard for. */
  onFreeKey(event: globalThis.KeyboardEvent): void;
}

/**
 * The acts hold on to the list and the selection of this call, so they have to be made again when
 * either changes.
 */
export function itemActs(host: ItemActsHost, on: ActedOn, t: Translate): ItemActs {
  const { items, selection, isTrash, actions } = on;

  // Menus and keys both judge an item by these facts, which is what keeps a key from doing what
  // the menu doesn't offer.
  const factsOf = (item: DriveItem) =>
    rowMenuFacts(item, {
      inTrash: isTrash,
      canTransfer: Boolean(host.canTransferToWorkspace),
      isLocked: Boolean(host.genLockFor?.(item.path)),
    });
  const offers: ItemActs['offers'] = (item, action) => offersAct(factsOf(item), action);

  // The selection is cleared only after a true answer. If the person declines, or the host has no
  // `onTrashMany`, it stays as it was.
  const trashMany = async (chosen: DriveItem[]): Promise<void> => {
    if (await host.onTrashMany?.(chosen)) selection.clear();
  };
  // A selection goes before the focused item, which is then left alone unless it is selected too.
  // One item that can't go holds back all: of five selected with one locked, none is trashed, and
  // the notice names the first that refuses. Even a selection of one goes through `trashMany`;
  // only a merely focused item takes the menu's own action.
  const trashByKey = (focused: DriveItem | undefined): void => {
    const selected = selection.items;
    const chosen = selected.length > 0 ? selected : focused ? [focused] : [];
    const staying = chosen.find((item) => !offers(item, 'trash'));
    if (staying) showToast(t('drive.trashRefused', { name: driveItemName(staying, t) }), { kind: 'info' });
    else if (selected.length > 0) void trashMany(chosen);
    else if (chosen[0]) actions.trash?.(chosen[0]);
  };

  // The order of the branches matters: Escape without a selection, or F2 on an item that can't be
  // renamed, falls through to the later tests and is left to the browser unless `isTakenBack`
  // claims it.
  const onKey = (event: KeyboardEvent | globalThis.KeyboardEvent, focused?: DriveItem): void => {
    const withKey = event.metaKey || event.ctrlKey;
    if (event.key === 'Escape' && selection.chosen.size > 0) selection.clear();
    else if (commandLetter(event) === 'a' && withKey) selection.all();
    else if (event.key === 'F2' && focused && offers(focused, 'rename')) actions.rename?.(focused);
    else if (event.key === 'Delete' || (event.key === 'Backspace' && event.metaKey)) {
      // Leaves before `preventDefault`, so in the trash the key keeps its usual effect.
      if (isTrash) return;
      trashByKey(focused);
    } else if (!isTakenBack(event)) return;
    event.preventDefault();
  };

  return {
    menuRows: (item) =>
      rowMenuRows(rowMenuPlan(factsOf(item)), item, actions, t, {
        explainer: host.explainerMenu,
        isSheet: isPhone(),
      }),
    offers,
    // A locked folder takes nothing, while a path that can't move is only left out: of three
    // dragged with one locked, two move. The whole selection is cleared as soon as one has moved.
    dropInto(paths, folder) {
      if (host.genLockFor?.(folder)) return;
      const moving = paths.filter((path) => !host.genLockFor?.(path) && canDropInto(path, folder));
      for (const path of moving) host.onMove(path, folder);
      if (moving.length > 0) selection.clear();
    },
    trashMany,
    onKeyDown(event) {
      const target = event.target as HTMLElement;
      // React also passes up events from portals, whose elements lie outside this one in the DOM;
      // those are ignored. Text fields keep their keys, so Backspace or select-all there never
      // touches the items.
      if (!event.currentTarget.contains(target) || target.matches('input, select, textarea')) return;
      // Outside a row there is no path and so no focused item: Delete then works on the selection
      // alone, and F2 does nothing.
      const path = target.closest<HTMLElement>('[data-drive-row]')?.dataset.path;
      onKey(
        event,
        items.find((item) => item.path === path),
      );
    },
    // Without a focused item, only the selection can be acted on here.
    onFreeKey: (event) => onKey(event),
  };
}
