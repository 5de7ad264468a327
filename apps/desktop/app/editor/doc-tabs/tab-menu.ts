// What the menu of a tab offers.
import { endOfFamily } from '#shared/documents/document-tabs.ts';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import type { Translate } from '../../core/words/translate.ts';
import { menuGlyph } from './rail-glyphs.tsx';
import { placeBeside } from './tab-order.ts';

/**
 * None is told which tab is meant: whoever passes them has bound them to it.
 */
interface TabMenuActs {
  rename(): void;
  addSubtab(): void;
  outdent(): void;
  /**
   * -1 is up, 1 is down.
   */
  move(by: 1 | -1): void;
  remove(): void;
}

/** `levels` are those of all tabs, and `index` is the place of this one. */
export function tabMenuRows(
  { levels, index, isSheet }: { levels: readonly number[]; index: number; isSheet: boolean },
  acts: TabMenuActs,
  t: Translate,
): DriveMenuItem[] {
  // True when this tab and its sub-tabs are all there is: for levels 0, 1, 1 the first gives 3 - 0
  // = 3. Deleting is disabled then, as no tab would be left. With levels 0, 0 it gives 1, not 2.
  const isAll = endOfFamily(levels, index) - index === levels.length;
  // A row that can never apply is left out: sub-tabs in a sheet, outdenting at level 0. One that
  // only lacks a place to go to stays, disabled, so up and down are listed for every tab.
  return [
    { id: 'rename-tab', label: t('doc.renameTab'), icon: menuGlyph('rename'), onSelect: acts.rename },
    ...(isSheet
      ? []
      : [
          {
            id: 'add-subtab',
            label: t('doc.addSubtab'),
            icon: menuGlyph('subtab'),
            onSelect: acts.addSubtab,
          },
        ]),
    ...(levels[index]
      ? [{ id: 'outdent-tab', label: t('doc.outdentTab'), icon: menuGlyph('outdent'), onSelect: acts.outdent }]
      : []),
    {
      id: 'move-tab-up',
      label: t('doc.moveTabUp'),
      icon: menuGlyph('up'),
      disabled: placeBeside(levels, index, -1) === null,
      onSelect: () => acts.move(-1),
    },
    {
      id: 'move-tab-down',
      label: t('doc.moveTabDown'),
      icon: menuGlyph('down'),
      disabled: placeBeside(levels, index, 1) === null,
      onSelect: () => acts.move(1),
    },
    { separator: true },
    {
      id: 'delete-tab',
      label: t('doc.deleteTab'),
      icon: menuGlyph('delete'),
      danger: true,
      disabled: isAll,
      onSelect: acts.remove,
    },
  ];
}
