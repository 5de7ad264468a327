// The commands of the menus over a page: for the menus themselves, and for the search in them. What the shell does itself
// comes from its doors.
import { SHORTCUTS } from '#shared/frame/shortcuts.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { LookSection } from '../design/look-panel.tsx';
import type { MenuThing } from './at-hand.ts';
import { FORMAT_MENU } from './format-menu.ts';
import { insertMenu } from './insert-menu.ts';
import type { MenuItem, MenuRun } from './menu-item.ts';
import type { MenuName, MenuPage, MenuPart, MenuRow } from './menu-part.ts';
import { shapeItems } from './object-menu.ts';
import { EDIT_MENU, FILE_MENU, TOOLS_MENU, VIEW_MENU } from './tools-menu.ts';

export type DocumentDialogName =
  | 'pageSetup'
  | 'bookmark'
  | 'reference'
  | 'watermark'
  | 'fileChip'
  | 'placeChip'
  | 'placeholderChip'
  | 'paragraphBorder'
  | 'listStart';

/** What the shell does itself. */
export interface MenuDoors {
  undo(): void;
  redo(): void;
  find(): void;
  openFile(): void;
  /** Into a file of another program. */
  exportPage?(): void;
  shortcuts(): void;
  source(): void;
  preview(): void;
  addTab?(): void;
  /** A service knows the page: others can be written to, and are heard of. */
  isHosted: boolean;
  kind: PageKind | null;
  /** A document that is laid out in pages. */
  isPaged: boolean;
  hasForm: boolean;
  /** The dialogs that this page has a use for. */
  dialogs: readonly DocumentDialogName[];
  openDialog(name: DocumentDialogName): void;
  openLook?(section: LookSection): void;
}

/**
 * `knows` tells whether the page can do a command, `things` what there is to act on. What only changes the page is not
 * offered to its readers.
 */
export function documentMenus(
  t: Translate,
  canEdit: boolean,
  doors: MenuDoors,
  knows: (command: CommandName) => boolean = () => true,
  things?: string,
): MenuItem[] {
  const on = pagesOf(doors);
  const isAtHand = (thing: MenuThing | undefined) => {
    if (!thing || things === undefined || doors.kind === 'sheet') return true;
    if (thing === 'text' && doors.kind !== 'slides') return true;
    return thing === 'form' ? doors.hasForm : things.split(' ').includes(thing);
  };
  const parts = [
    ...ownParts(doors),
    ...FILE_MENU,
    ...EDIT_MENU,
    ...VIEW_MENU,
    ...insertMenu(on, (...names) =>
      names.flatMap((name): MenuRow[] => {
        const call = name === 'tab' ? doors.addTab : openerOf(doors, name);
        return call ? [[name, { call }]] : [];
      }),
    ),
    ...FORMAT_MENU,
    ...TOOLS_MENU,
  ];
  const items = parts.flatMap(({ menu, under, on: use, when, needs, rows }, part) =>
    use && !use.some((page) => on.includes(page))
      ? []
      : rows
          .filter(([name]) => when?.(name) ?? true)
          .map(
            ([name, run, chord]): MenuItem => ({
              id: `${menu}.${name}`,
              label: t(`menus.${name}`),
              path: [t(`menus.menu.${menu}`), ...(under ? [t(`menus.menu.${under}`)] : [])],
              menu,
              part,
              keywords: [`menus.${name}.words`, `menus.menu.${menu}.words`]
                .map((key) => t(key, { defaultValue: ' ' }))
                .join(' '),
              ...(chord ? { chord } : {}),
              disabled: !canEdit && !FOR_READERS.has(name),
              isIdle: !isAtHand(typeof needs === 'string' ? needs : needs?.[name]),
              run,
            }),
          ),
  );
  return [...items.filter(({ run }) => !('act' in run) || knows(run.act)), ...shapeItems(t, canEdit)];
}

/** They leave the page as it is. */
const FOR_READERS = new Set([
  ...[
    'find',
    'openFile',
    'export',
    'source',
    'preview',
    'shortcuts',
    'wordCount',
    'ruler',
    'liveCount',
    'linkedLook',
  ],
  ...['commentsOpen', 'commentsSmall', 'commentsHidden', 'copyObject'],
]);

function pagesOf({ kind, isPaged, isHosted }: MenuDoors): MenuPage[] {
  return [
    kind ?? 'page',
    ...(isPaged ? (['paged'] as const) : []),
    ...(isHosted && kind === 'doc' ? (['hosted'] as const) : []),
  ];
}

function ownParts(doors: MenuDoors): MenuPart[] {
  const { openLook } = doors;
  const part = (
    menu: MenuName,
    rows: Record<string, (() => void) | undefined>,
    chords: Readonly<Record<string, string>> = {},
  ) => ({
    menu,
    rows: Object.entries(rows).flatMap(([name, call]): [string, MenuRun, string?][] =>
      call ? [[name, { call }, chords[name]]] : [],
    ),
  });
  return [
    part(
      'file',
      {
        openFile: doors.openFile,
        pageSetup: openerOf(doors, 'pageSetup'),
        export: doors.exportPage,
      },
      { export: SHORTCUTS.print },
    ),
    part('edit', { undo: doors.undo, redo: doors.redo }, SHORTCUTS),
    part('edit', { find: doors.find }, SHORTCUTS),
    part('view', { preview: doors.preview, source: doors.source }),
    part('format', {
      design: openLook && (() => openLook('design')),
      colours: openLook && (() => openLook('colours')),
    }),
    part('help', { shortcuts: doors.shortcuts }, { shortcuts: '?' }),
  ].filter(({ rows }) => rows.length > 0);
}

function openerOf({ dialogs, openDialog }: MenuDoors, name: DocumentDialogName): (() => void) | undefined {
  return dialogs.includes(name) ? () => openDialog(name) : undefined;
}
