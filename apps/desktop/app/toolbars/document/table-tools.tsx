// The tools for the table around the caret.
import type { ReactNode } from 'react';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';
import { PopoverButton } from '../bar/popover-button.tsx';
import { ColorGrid } from '../format/color-grid.tsx';
import { DocTableIcon } from '../icons/document-icons.tsx';
import { FillIcon } from '../icons/format-icons.tsx';
import type { DocTool } from './bar-kind.ts';
import { TableIcon, type TableIconKind } from './table-icon.tsx';

/**
 * The order here is the order in the menu. The kind serves three ends: it picks the icon, it is
 * the React key and so must be unique, and a name that starts with 'delete' marks the item as
 * dangerous.
 */
const COMMANDS: [TableIconKind, name: string, command: CommandName][] = [
  ['rowAbove', 'menus.rowAbove', 'insertRowAbove'],
  ['rowBelow', 'menus.rowBelow', 'insertRowBelow'],
  ['columnLeft', 'menus.columnLeft', 'insertColumnLeft'],
  ['columnRight', 'menus.columnRight', 'insertColumnRight'],
  ['mergeCells', 'menus.mergeCells', 'mergeCells'],
  ['splitCell', 'menus.splitCell', 'splitCell'],
  ['deleteRow', 'menus.deleteRow', 'deleteRow'],
  ['deleteColumn', 'menus.deleteColumn', 'deleteColumn'],
  ['deleteTable', 'menus.deleteTable', 'deleteTable'],
];

export function TableTool({
  tool,
  act,
}: {
  tool: DocTool;
  /**
   * The items of the table menu send no value. The cell fill sends one with each pick.
   */
  act(command: CommandName, value?: string): void;
}): ReactNode {
  const { t } = useTranslation();
  // The grid's 'transparent' goes out as 'none', and other colours go out as they are. The grid
  // gets null as its colour, so it isn't told which fill the cell has now. Its popover takes no
  // close function, so a pick doesn't close it from here.
  if (tool === 'cellFill') {
    return (
      <PopoverButton icon={<FillIcon />} label={t('docbar.cellFill')} testId="docbar-cellFill">
        {() => (
          <ColorGrid
            mode="fill"
            color={null}
            onPick={(color) => act('cellFill', color === 'transparent' ? 'none' : color)}
          />
        )}
      </PopoverButton>
    );
  }
  // Whatever tool isn't cellFill ends here, without a further check.
  return (
    <PopoverButton icon={<DocTableIcon />} label={t('menus.menu.table')} testId="docbar-table">
      {(close) => (
        <BarMenu>
          {COMMANDS.map(([kind, name, command]) => (
            <BarMenuItem
              key={kind}
              icon={<TableIcon kind={kind} size={17} />}
              label={t(name)}
              danger={kind.startsWith('delete')}
              onClick={() => {
                // The popover is told to close before the command goes out.
                close();
                act(command);
              }}
            />
          ))}
        </BarMenu>
      )}
    </PopoverButton>
  );
}
