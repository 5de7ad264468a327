// What the card offers for a table cell: rows and columns, the look of cells, and which values a column shows.
import {
  AlignVerticalJustifyCenter,
  AlignVerticalJustifyEnd,
  AlignVerticalJustifyStart,
  ArrowDownFromLine,
  ArrowLeftFromLine,
  ArrowRightFromLine,
  ArrowUpFromLine,
  Grid2x2,
  Grid2x2X,
  TableCellsMerge,
  TableCellsSplit,
  Trash2,
  WrapText,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { TableCellMenu } from '#shared/frame/element-selection.ts';
import type { CellScope, CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { ColorRow, Tick } from './tool-parts.tsx';
import { type Choice, ChoiceRow, SelectRow, ToolRow } from './tool-rows.tsx';

interface CellProps {
  cell: TableCellMenu;
  send(action: ToolbarAction): void;
}

const ICON = { size: 17, 'aria-hidden': true } as const;

export function TableShape({ cell, send }: CellProps): ReactNode {
  const { t } = useTranslation();
  // A missing span counts as one cell. Merging is offered from two cells on: 1 by 2 gives 2 and
  // shows it, 1 by 1 does not.
  const { spanRows = 1, spanCols = 1, cellSelector: target } = cell;
  // The command is also the id and the end of the label's key, so a new command here needs words
  // under table. and its own name.
  const change = (command: CommandName, icon: ReactNode): Choice => ({
    id: command,
    label: t(`table.${command}`),
    icon,
    onClick: () => send({ command, target }),
  });
  return (
    <>
      <ChoiceRow
        label={t('table.rows')}
        choices={[
          change('insertRowAbove', <ArrowUpFromLine {...ICON} />),
          change('insertRowBelow', <ArrowDownFromLine {...ICON} />),
          change('deleteRow', <Trash2 {...ICON} />),
        ]}
      />
      <ChoiceRow
        label={t('table.columns')}
        choices={[
          change('insertColumnLeft', <ArrowLeftFromLine {...ICON} />),
          change('insertColumnRight', <ArrowRightFromLine {...ICON} />),
          change('deleteColumn', <Trash2 {...ICON} />),
        ]}
      />
      <ChoiceRow
        label={t('table.table')}
        choices={[
          ...(spanRows * spanCols > 1 ? [change('mergeCells', <TableCellsMerge {...ICON} />)] : []),
          change('splitCell', <TableCellsSplit {...ICON} />),
          change('deleteTable', <Trash2 {...ICON} />),
        ]}
      />
    </>
  );
}

/**
 * Also the order in the list; CellLook starts with 'block'.
 */
const SCOPES: readonly CellScope[] = ['block', 'row', 'column'];

/** For another cell, give it another `key`: the choice of which cells to format then starts anew. */
export function CellLook({ cell, send }: CellProps): ReactNode {
  const { t } = useTranslation();
  // Kept in the card alone: picking other cells sends nothing, it only decides where the next
  // format goes.
  const [scope, setScope] = useState<CellScope>('block');
  // All formats of this card pass through here, so each carries the cell and the chosen scope. A
  // command without a value, such as 'cellBorderNone', sends it as undefined.
  const format = (command: CommandName, value?: string) =>
    send({ command, value, target: cell.cellSelector, scope });
  // Gives no pressed state: these buttons set a look and do not show which one the cell has now.
  const look = (id: string, icon: ReactNode, command: CommandName, value?: string): Choice => ({
    id,
    label: t(`table.${id}`),
    icon,
    onClick: () => format(command, value),
  });
  return (
    <>
      <SelectRow
        label={t('table.scope')}
        value={scope}
        testId="tool-cell-scope"
        options={SCOPES.map((value) => ({ value, label: t(`table.scope.${value}`) }))}
        onPick={(value) => setScope(value as CellScope)}
      />
      <ToolRow label={t('format.fill')}>
        <ColorRow
          mode="fill"
          label={t('format.fill')}
          color={null}
          canBeNone
          onPick={(color) => format('cellFill', color === 'transparent' ? 'none' : color)}
        />
      </ToolRow>
      <ChoiceRow
        label={t('table.look')}
        choices={[
          look('top', <AlignVerticalJustifyStart {...ICON} />, 'cellValign', 'top'),
          look('middle', <AlignVerticalJustifyCenter {...ICON} />, 'cellValign', 'middle'),
          look('bottom', <AlignVerticalJustifyEnd {...ICON} />, 'cellValign', 'bottom'),
          look('wrap', <WrapText {...ICON} />, 'cellWrap', 'wrap'),
          look('borders', <Grid2x2 {...ICON} />, 'cellBorderAll', 'default'),
          look('noBorders', <Grid2x2X {...ICON} />, 'cellBorderNone'),
        ]}
      />
    </>
  );
}

/** The kept values travel joined by commas, so a value with a comma of its own cannot be among them. */
export function GridFilter({ cell, send, onClose }: CellProps & { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const choices = textsOf(cell.gridColumnChoices);
  // Null stands for a column without a filter, an empty list for a filter that keeps none of the
  // values. The ticks and `keptAfter` tell the two apart.
  const kept = textsOf(cell.gridFilterOnThisCol);
  // Without any values to choose from there is nothing to show. A single value is enough for the
  // group, so that a filter on it can still be taken off.
  if (!choices?.length) return null;
  const choose = (value: string) => {
    // The whole list is sent each time and not just the change. With 'a' and 'b' kept, choosing
    // 'b' sends 'a'; with only 'x' kept, choosing 'x' leaves nothing and sends '', which ends the
    // filter.
    const left = keptAfter(kept, value);
    // Nothing at all would end the filter, and not keep the blank cells.
    const told = left.length === 1 && left[0] === '' ? ',' : left.join(',');
    send({ command: 'gridFilter', value: told, target: cell.cellSelector });
    onClose();
  };
  // The raw value is the React key and what is sent, so the values must differ from each other.
  // `gridColumnTexts` changes only the words on the button, and a blank value gets words of its
  // own.
  return (
    <div className="lxp-filter" role="group" aria-label={t('contextMenu.gridFilter')}>
      <span className="lxp-row-name" aria-hidden="true">
        {t('contextMenu.gridFilter')}
      </span>
      {choices.map((value) => {
        // Without a filter all values are shown, so all have a tick.
        const isKept = kept?.includes(value) ?? true;
        // A value such as '1,5' would look like the two values '1' and '5' once joined. Its button
        // is off, and the title says why.
        const isOutOfReach = value.includes(',');
        return (
          <button
            key={value}
            type="button"
            className="ds-menu-row"
            role="menuitemcheckbox"
            aria-checked={isKept}
            title={isOutOfReach ? t('contextMenu.gridComma') : undefined}
            disabled={isOutOfReach}
            onClick={() => choose(value)}
          >
            <Tick on={isKept} />
            {cell.gridColumnTexts?.[value] ?? (value || t('contextMenu.gridBlank') || '(blank)')}
          </button>
        );
      })}
    </div>
  );
}

/** The first choice in a column that shows everything leaves that value alone. */
function keptAfter(kept: string[] | null, value: string): string[] {
  if (!kept) return [value];
  // A value that comes back goes to the end, so the list follows the order of the clicks and not
  // that of the column. Ticking the last missing value still gives a full list, not null.
  return kept.includes(value) ? kept.filter((each) => each !== value) : [...kept, value];
}

/**
 * The lists come untyped. Numbers become texts, so that 1 in one list matches '1' in the other;
 * anything but an array counts as no list at all.
 */
function textsOf(list: unknown): string[] | null {
  return Array.isArray(list) ? list.map(String) : null;
}
