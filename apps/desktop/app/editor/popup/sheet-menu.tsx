// The menu over the cells of a sheet.
import {
  ArrowDownFromLine,
  ArrowLeftFromLine,
  ArrowRightFromLine,
  ArrowUpFromLine,
  ClipboardPaste,
  Trash2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { DriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Point } from './card-placement.ts';

export interface SheetContextMenuProps {
  /** Selector of the cell or the range that the menu was opened on. */
  target: string;
  at: Point;
  onAction(action: ToolbarAction): void;
  onClose(): void;
}

const SHAPES = [
  ['insertRowAbove', <ArrowUpFromLine key="" size={18} />],
  ['insertRowBelow', <ArrowDownFromLine key="" size={18} />],
  ['insertColumnLeft', <ArrowLeftFromLine key="" size={18} />],
  ['insertColumnRight', <ArrowRightFromLine key="" size={18} />],
] as const;

export function SheetContextMenu({ target, at, onAction, onClose }: SheetContextMenuProps): ReactNode {
  const { t } = useTranslation();
  const change = (command: string, icon: ReactNode, danger = false): DriveMenuItem => ({
    id: command,
    label: t(`table.${command}`),
    icon,
    danger,
    onSelect: () => onAction({ command, target }),
  });
  const paste = async () => {
    const text = await clipboardText();
    const key = `${isAppleSystem(navigator) ? '⌘' : 'Ctrl+'}V`;
    if (text) onAction({ command: 'gridPasteText', value: text, target });
    else showToast(t('sheetctx.pasteBlocked', { key }), { kind: 'info' });
  };
  const items: DriveMenuItem[] = [
    {
      id: 'paste',
      label: t('contextMenu.paste'),
      icon: <ClipboardPaste size={18} />,
      onSelect: () => void paste(),
    },
    { separator: true },
    ...SHAPES.map(([command, icon]) => change(command, icon)),
    { separator: true },
    change('deleteRow', <Trash2 size={18} />, true),
    change('deleteColumn', <Trash2 size={18} />, true),
  ];
  return <DriveMenu items={items} anchor={at} label={t('sheetctx.cells')} onClose={onClose} />;
}

async function clipboardText(): Promise<string> {
  try {
    return await navigator.clipboard.readText();
  } catch {
    return '';
  }
}
