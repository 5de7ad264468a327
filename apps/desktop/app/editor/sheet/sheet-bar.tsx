// The bar over a sheet: how its numbers are shown, in which order its rows stand, what stays in sight, and what it can work
// out and draw.
import { ArrowDownAZ, ChartColumn, ChevronDown, Pin, Sigma } from 'lucide-react';
import { type MouseEvent, type ReactNode, type RefObject, useLayoutEffect, useState } from 'react';
import type { CellScope, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import type { GridFormat } from '#shared/sheets/formats/grid-format.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { WORDS_ATTR } from '../menus/bar-items.ts';
import { useArrowRow } from '../popup/tools/arrow-row.ts';
import './sheet-bar.css';

/**
 * The first one is also what the currency row itself sends, without its submenu.
 */
const CURRENCIES = ['EUR', 'USD', 'GBP', 'CHF', 'JPY', 'INR', 'VND', 'BRL'];
/**
 * Each entry is both the `kind` that is sent and the end of the row's word key, `sheetBar.` plus
 * the kind.
 */
const KINDS = ['integer', 'decimal', 'thousands', 'percent', 'date', 'time', 'datetime', 'text'] as const;
const FUNCTIONS = ['SUM', 'AVERAGE', 'COUNT', 'MIN', 'MAX', 'IF', 'ROUND', 'VLOOKUP', 'SUMIF', 'TODAY'];
/**
 * Each name completes a word key, `sheetBar.freeze.` plus the name, and the counts beside it are
 * sent as they stand. Zero for both is how a freeze is lifted.
 */
const FREEZES = [
  ['row', { rows: 1, cols: 0 }],
  ['column', { rows: 0, cols: 1 }],
  ['both', { rows: 1, cols: 1 }],
  ['none', { rows: 0, cols: 0 }],
] as const;

export function SheetBar({ send }: { send(action: ToolbarAction): void }): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const arrows = useArrowRow();
  // Measures the same element that the arrow keys work on: `arrows` is spread onto the toolbar
  // below and brings this ref along.
  useWordsThatFit(arrows.ref);
  // Sent with number formats and decimals only; sorting, freezing and functions don't carry it.
  const [scope, setScope] = useState<CellScope>('block');

  // Null, from the plain row, is sent as an empty value; a format goes as JSON.
  const show = (next: GridFormat | null) => {
    const value = next ? JSON.stringify(next) : '';
    send({ command: 'gridNumberFormat', value, scope });
  };
  // The page knows what each cell shows.
  const decimals = (decimalsBy: number) =>
    send({ command: 'gridNumberFormat', value: JSON.stringify({ decimalsBy }), scope });
  // The id doubles as the end of the word key, so a new row needs a word under `sheetBar.` plus
  // its id. `more` is spread last and can override the label or the action.
  const row = (id: string, onSelect: () => void, more: Partial<DriveMenuItem> = {}): DriveMenuItem => ({
    id,
    label: t(`sheetBar.${id}`),
    onSelect,
    ...more,
  });

  // Functions rather than finished lists, so the rows are built when asked for. `door` calls each
  // one twice: on render for the searchable words and on click for the menu itself.
  const menus: Record<string, () => DriveMenuItem[]> = {
    numbers: () => [
      row('plain', () => show(null)),
      ...KINDS.map((kind) => row(kind, () => show({ kind }))),
      row('currency', () => show({ kind: 'currency', currency: CURRENCIES[0] }), {
        submenu: CURRENCIES.map((currency) => ({
          id: currency,
          label: currency,
          onSelect: () => show({ kind: 'currency', currency }),
        })),
      }),
      { separator: true },
      row('moreDecimals', () => decimals(1)),
      row('fewerDecimals', () => decimals(-1)),
      { separator: true },
      row('wholeColumn', () => setScope(scope === 'column' ? 'block' : 'column'), {
        checked: scope === 'column',
      }),
    ],
    sort: () => [
      row('ascending', () => send({ command: 'gridSort', value: 'asc' })),
      row('descending', () => send({ command: 'gridSort', value: 'desc' })),
    ],
    freeze: () =>
      FREEZES.map(([name, freeze]) =>
        row(`freeze.${name}`, () => send({ command: 'gridFreeze', value: JSON.stringify(freeze) })),
      ),
    // Function names are shown untranslated, since the name is also the value sent; only the hint
    // goes through `t`.
    functions: () =>
      FUNCTIONS.map((name) => ({
        id: name,
        label: name,
        hint: t(`sheetBar.function.${name}`),
        onSelect: () => send({ command: 'gridInsertFunction', value: name }),
      })),
  };
  // `name` picks the menu and its word key. The label is given as `aria-label` and title too, so
  // the button keeps its name when the visible word is hidden.
  const door = (name: keyof typeof menus, icon: ReactNode) => {
    const label = t(`sheetBar.${name}`);
    const open = ({ currentTarget }: MouseEvent<HTMLButtonElement>) =>
      menu.openAt(menus[name]!(), { el: currentTarget }, label);
    // What stands in it is found, too.
    const words = menus[name]!().flatMap((one) => ('label' in one ? [one.label, one.hint] : []));
    return (
      <Button
        aria-haspopup="menu"
        aria-label={label}
        title={label}
        onClick={open}
        {...{ [WORDS_ATTR]: words.join(' ') }}
      >
        {icon}
        <span>{label}</span>
        <ChevronDown size={14} aria-hidden="true" />
      </Button>
    );
  };
  return (
    <div {...arrows} className="sb-bar" role="toolbar" aria-label={t('sheetBar.title')} data-testid="sheet-bar">
      {door(
        'numbers',
        <span className="sb-sign" aria-hidden="true">
          123
        </span>,
      )}
      {door('sort', <ArrowDownAZ size={16} aria-hidden="true" />)}
      {door('freeze', <Pin size={16} aria-hidden="true" />)}
      {door('functions', <Sigma size={16} aria-hidden="true" />)}
      <Button title={t('sheetBar.chart')} onClick={() => send({ command: 'insertSheetChart' })}>
        <ChartColumn size={16} aria-hidden="true" />
        <span>{t('sheetBar.chart')}</span>
      </Button>
      {menu.node}
    </div>
  );
}

/** Where one of the words has no room, all buttons show their pictures alone: "F…" says nothing. */
function useWordsThatFit(bar: RefObject<HTMLElement | null>): void {
  // Without a dependency list this runs after every render, so words that change with the language
  // are measured again, and before the browser paints, so cut words don't flash up.
  useLayoutEffect(() => {
    const el = bar.current!;
    const measure = () => {
      // The words have to be visible while they are measured. Left hidden, they would have no
      // width and seem to fit, and the bar would flip back and forth.
      el.removeAttribute(BARE);
      // The "123" sign is left out because it serves as a picture and stays when the words go.
      const words = [...el.querySelectorAll('.ds-button > span:not(.sb-sign)')];
      // A word is cut when its content is wider than its box. One such word is enough to hide them
      // all.
      el.toggleAttribute(
        BARE,
        words.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth),
      );
    };
    measure();
    // Catches changes of the bar's width that come without a render, such as a resized window.
    const sizes = new ResizeObserver(measure);
    sizes.observe(el);
    return () => sizes.disconnect();
  });
}

/**
 * Set on the bar while its words are hidden.
 */
const BARE = 'data-bare';
