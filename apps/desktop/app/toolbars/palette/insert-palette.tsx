// The sheet of tiles from which a person picks what to put into the page. A field over them finds tiles by their names;
// some open a step of their own first.
import { Search } from 'lucide-react';
import { type CSSProperties, type KeyboardEvent, type ReactNode, type Ref, useRef, useState } from 'react';
import { fold } from '#shared/text/fold.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import css from './insert-palette.css?inline';
import type { InsertGroup, InsertItem } from './sections.ts';
import { ShapeGlyph } from './shape-glyph.tsx';
import { useSheetDrag } from './sheet-drag.ts';
import { SizePicker } from './size-picker.tsx';
import { GRID_COLS, moveFocus, PALETTE_TEST_ID } from './tile-focus.ts';

const INSERT_PALETTE_CSS = css;
const STYLE_ID = 'lx-insert-palette-css';

export interface InsertPaletteProps {
  groups: readonly InsertGroup[];
  onClose(): void;
  query: string;
  onQuery(query: string): void;
  searchField?: Ref<HTMLInputElement>;
  /** It floats, and can be moved out of the way. */
  floats?: boolean;
  /** Another way to what is looked for. */
  hint?: string;
}

/**
 * The caller holds the query, and the palette itself keeps only the item whose step is open. While
 * a step is open the search field is not rendered, so a ref passed as `searchField` is empty until
 * `back` closes the step. The query outlives the step, and the same tiles are there again.
 */
export function InsertPalette(props: InsertPaletteProps): ReactNode {
  const { groups, onClose, query, onQuery, searchField, floats = false, hint } = props;
  ensureInsertPaletteStyles();
  const { t } = useTranslation();
  const [step, setOpenStep] = useState<InsertItem | null>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const { dragging, ...drag } = useSheetDrag(sheet, floats);
  const shown = findItems(groups, query);
  const back = () => setOpenStep(null);

  // An item with a step does not run its `onClick`; the step does the work. If it has both, the
  // size picker is shown and not the panel.
  const take = (item: InsertItem) => {
    if (item.pickSize || item.panel) setOpenStep(item);
    else item.onClick();
  };
  const onSearchKey = (event: KeyboardEvent) => {
    // While an input method is composing, Enter and the arrows choose among its candidates and
    // must not pick a tile.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') onClose();
    else if (event.key === 'ArrowDown') {
      event.preventDefault();
      moveFocus(event.currentTarget, 0, true);
    } else if (event.key === 'Enter') {
      // Enter passes over disabled tiles. If only disabled ones were found, or none, it does
      // nothing and the palette stays open.
      const first = shown.flatMap(({ items }) => items).find(({ disabled }) => !disabled);
      if (!first) return;
      event.preventDefault();
      take(first);
    }
  };
  const onTileKey = (event: KeyboardEvent) => {
    const tile = (event.target as Element).closest('[role="menuitem"]');
    // Keys from the search field bubble up to here too. Leaving them out keeps Escape from closing
    // twice.
    if (!tile || event.target instanceof HTMLInputElement) return;
    // Tiles run from right to left in such a script, so the right arrow has to go one back in the
    // list.
    const side = getComputedStyle(tile).direction === 'rtl' ? -1 : 1;
    // Up and down are steps of a whole row in one flat list. With four columns, down from the
    // first tile goes to the fifth. Other keys give undefined and keep their usual effect, so
    // Enter still clicks the button.
    const by = { ArrowRight: side, ArrowLeft: -side, ArrowDown: GRID_COLS, ArrowUp: -GRID_COLS }[event.key];
    if (event.key === 'Escape') onClose();
    if (by === undefined) return;
    event.preventDefault();
    moveFocus(tile, by);
  };

  // `undefined` leaves a data attribute out, where false would be written as "false". The style
  // sheet gets its number of columns from the same constant as the arrow keys, so a step down
  // lands in the row below.
  return (
    <div
      ref={sheet}
      className="ip-sheet"
      data-testid={PALETTE_TEST_ID}
      data-floats={floats || undefined}
      data-dragging={dragging || undefined}
      style={{ ...drag.style, '--ip-cols': GRID_COLS } as CSSProperties}
      onKeyDown={onTileKey}
    >
      <div className="ip-head" onPointerDown={drag.onPointerDown}>
        <span className="ip-grip" aria-hidden="true" />
        {!step && (
          <label className="ip-search">
            <Search size={16} aria-hidden="true" />
            <input
              ref={searchField}
              type="text"
              autoComplete="off"
              spellCheck={false}
              aria-label={t('insert.search')}
              placeholder={t('insert.search')}
              value={query}
              onChange={(event) => onQuery(event.target.value)}
              onKeyDown={onSearchKey}
            />
          </label>
        )}
      </div>
      {step?.pickSize ? (
        <SizePicker t={t} title={step.label} onBack={back} onPick={step.pickSize} />
      ) : step?.panel ? (
        step.panel(back)
      ) : (
        <div className="ip-groups" role="menu" aria-label={t('insert.title')}>
          {shown.map((group) => (
            <div role="group" aria-label={group.label} key={group.id} style={coloursOf(group)}>
              <h3 role="none">{group.label}</h3>
              <div className="ip-tiles">
                {group.items.map((item) => (
                  <button
                    key={item.key}
                    type="button"
                    role="menuitem"
                    data-testid={`insert-tile-${item.key}`}
                    disabled={item.disabled}
                    title={item.label}
                    onClick={() => take(item)}
                  >
                    <span className="ip-icon" aria-hidden="true">
                      {item.shape ? <ShapeGlyph def={item.shape} size={22} /> : item.icon}
                    </span>
                    <span className="ip-name">{item.label}</span>
                  </button>
                ))}
              </div>
            </div>
          ))}
          {!shown.length && <p className="ip-none">{t('insert.none', { query: query.trim() })}</p>}
        </div>
      )}
      {!step && hint && <p className="ip-hint">{hint}</p>}
    </div>
  );
}

let isInstalled = false;

export function ensureInsertPaletteStyles(): void {
  if (isInstalled || typeof document === 'undefined') return;
  // Set before the work and taken back if it fails. Without a document the flag stays false, so a
  // later call in a browser still installs the styles.
  isInstalled = true;
  try {
    if (document.getElementById(STYLE_ID)) return;
    const style = document.createElement('style');
    style.id = STYLE_ID;
    style.textContent = INSERT_PALETTE_CSS;
    document.head.append(style);
  } catch {
    // The next palette tries again.
    isInstalled = false;
  }
}

/** The items that have all the words of the query. Those whose name begins with it come first. */
function findItems(groups: readonly InsertGroup[], query: string): readonly InsertGroup[] {
  const wanted = fold(query).trim();
  if (!wanted) return groups;
  const found = (item: InsertItem) => {
    // The space in front of the text and of each word lets a word match only where a word begins:
    // "down" finds "drop-down" through its spelling "drop down", but "own" does not. The words may
    // come in any order, some from the label and some from the keywords.
    const text = ` ${spelled(`${item.label} ${item.words ?? ''}`).join(' ')}`;
    return wanted.split(/\s+/).every((word) => text.includes(` ${word}`));
  };
  // 0 if a spelling of the label begins with the whole query, else 1, so that sorting upwards puts
  // those first. Equal items keep their order.
  const named = (item: InsertItem) => Number(!spelled(item.label).some((name) => name.startsWith(wanted)));
  // A group ranks by its best item. Empty groups are filtered out before this is asked, as the
  // minimum of nothing is Infinity.
  const best = (group: InsertGroup) => Math.min(...group.items.map(named));
  return groups
    .map((group) => ({
      ...group,
      items: group.items.filter(found).sort((a, b) => named(a) - named(b)),
    }))
    .filter(({ items }) => items.length > 0)
    .sort((a, b) => best(a) - best(b));
}

/** "Drop-down" is also "dropdown" and "drop down". */
function spelled(text: string): string[] {
  const plain = fold(text);
  // The set keeps a text without hyphens from being listed three times.
  return [...new Set([plain, plain.replaceAll('-', ''), plain.replaceAll('-', ' ')])];
}

/**
 * Without an accent the other colours are ignored too, and the group keeps those of the style
 * sheet.
 */
function coloursOf({ accent, chip, chipHover, border, tileBg }: InsertGroup): CSSProperties | undefined {
  if (!accent) return undefined;
  return {
    '--ip-accent': accent,
    '--ip-chip': chip,
    '--ip-chip-hover': chipHover,
    '--ip-border': border,
    '--ip-tile': tileBg,
  } as CSSProperties;
}
