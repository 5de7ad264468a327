// The menu over the cells of a sheet.
import {
  ArrowDownFromLine,
  ArrowLeftFromLine,
  ArrowRightFromLine,
  ArrowUpFromLine,
  ClipboardPaste,
  Copy,
  Scissors,
  TableCellsMerge,
  TableCellsSplit,
  Trash2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { TableCellMenu } from '#shared/frame/element-selection.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { DriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Point } from './card-placement.ts';
import { ensureElementPopupStyles } from './popup-styles.ts';
import { GridFilter } from './tools/table-tools.tsx';
import { ensureToolPartsStyles } from './tools/tool-parts.tsx';

export interface SheetContextMenuProps {
  /** The cell or the range that the menu was opened on. */
  cell: TableCellMenu;
  /**
   * In the window's pixels, already converted from the frame's.
   */
  at: Point;
  onAction(action: ToolbarAction): void;
  onClose(): void;
}

/**
 * Each name is both the command that is sent and the end of its translation key. "as const" keeps
 * the names literal, so they fit CommandName.
 */
const SHAPES = [
  ['insertRowAbove', <ArrowUpFromLine key="" size={18} />],
  ['insertRowBelow', <ArrowDownFromLine key="" size={18} />],
  ['insertColumnLeft', <ArrowLeftFromLine key="" size={18} />],
  ['insertColumnRight', <ArrowRightFromLine key="" size={18} />],
] as const;

export function SheetContextMenu({ cell, at, onAction, onClose }: SheetContextMenuProps): ReactNode {
  const { t } = useTranslation();
  // Called on each render, but only the first call adds the style element; later ones return at
  // once.
  ensureElementPopupStyles();
  ensureToolPartsStyles();
  const target = cell.cellSelector;
  // A range of one row and three columns is a block, a single cell with spans of 1 is not. Only a
  // block can be merged.
  const isBlock = cell.spanRows > 1 || cell.spanCols > 1;
  // Builds the row for a command that changes the table. The target goes along, so the change
  // applies to the cell that the menu was opened on.
  const change = (command: CommandName, icon: ReactNode, danger = false): DriveMenuItem => ({
    id: command,
    label: t(`table.${command}`),
    icon,
    danger,
    onSelect: () => onAction({ command, target }),
  });
  // An empty clipboard and a refused read both arrive as an empty string. In both cases nothing is
  // sent, and the notice names the key to paste with instead.
  const paste = async () => {
    const text = await clipboardText();
    const key = `${isAppleSystem(navigator) ? '⌘' : 'Ctrl+'}V`;
    if (text) onAction({ command: 'gridPasteText', value: text, target });
    else showToast(t('sheetctx.pasteBlocked', { key }), { kind: 'info' });
  };
  // Returns the handler, so copy and cut share it and differ only in the command.
  const take = (command: 'gridCopy' | 'gridCut') => () => {
    // Otherwise the next paste would bring what was copied before. The page knows its own cells by their text.
    const text = cell.gridText ?? '';
    // The write isn't waited for, and a refusal is swallowed, so the command reaches the page
    // either way.
    if (text.trim()) void navigator.clipboard?.writeText(text).catch(() => {});
    onAction({ command });
  };
  // The groups in the middle depend on the cell. Merge and split share one separator, and a cell
  // that is in a block and also merged gets both. The filter needs more than one value in the
  // column, unless a filter is already on: then it stays within reach even with a single value
  // left.
  const items: DriveMenuItem[] = [
    {
      id: 'paste',
      label: t('contextMenu.paste'),
      icon: <ClipboardPaste size={18} />,
      onSelect: () => void paste(),
    },
    {
      id: 'copy',
      label: t('contextMenu.copy'),
      icon: <Copy size={18} />,
      onSelect: take('gridCopy'),
    },
    {
      id: 'cut',
      label: t('contextMenu.cut'),
      icon: <Scissors size={18} />,
      onSelect: take('gridCut'),
    },
    { separator: true },
    ...SHAPES.map(([command, icon]) => change(command, icon)),
    ...(isBlock || cell.isMerged ? [{ separator: true }] : []),
    ...(isBlock ? [change('mergeCells', <TableCellsMerge size={18} />)] : []),
    ...(cell.isMerged ? [change('splitCell', <TableCellsSplit size={18} />)] : []),
    ...(Array.isArray(cell.gridColumnChoices) && (cell.gridColumnChoices.length > 1 || cell.gridFilterOnThisCol)
      ? [{ separator: true }, { banner: <GridFilter cell={cell} send={onAction} onClose={onClose} /> }]
      : []),
    { separator: true },
    change('deleteRow', <Trash2 size={18} />, true),
    change('deleteColumn', <Trash2 size={18} />, true),
  ];
  return <DriveMenu items={items} anchor={at} label={t('sheetctx.cells')} onClose={onClose} />;
}

/**
 * The await inside the try matters: without it a refused read would reject in the caller instead
 * of ending in the catch. Where the browser has no clipboard object, the property access throws
 * and ends there as well.
 */
async function clipboardText(): Promise<string> {
  try {
    return await navigator.clipboard.readText();
  } catch {
    return '';
  }
}
