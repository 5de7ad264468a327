// The small controls that the editor's tools share: icon buttons, colours to choose from, a check mark.
import type { MouseEvent, ReactNode } from 'react';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { styleOnce } from '../popup-styles.ts';
import { useArrowRow } from './arrow-row.ts';
import toolPartsCss from './tool-parts.css?inline';

export const ensureToolPartsStyles = styleOnce('lx-tool-parts-css', toolPartsCss);

/**
 * It is hidden from assistive technology, so whatever holds the tick has to tell the state itself.
 * `on || undefined` leaves the attribute out for false, where React would otherwise write
 * data-on="false".
 */
export function Tick({ on }: { on?: boolean }): ReactNode {
  return (
    <span className="tp-tick" data-on={on || undefined} aria-hidden="true">
      <svg width="12" height="12" viewBox="0 0 12 12" fill="none" stroke="currentColor" strokeWidth="2">
        <path d="M2 6.5 5 9.5 10 3" pathLength="1" />
      </svg>
    </span>
  );
}

export interface IconBtnProps {
  title: string;
  /**
   * Marks the button by `data-on` alone. `pressed` does that too and also sets `aria-pressed`,
   * where false is still written out and undefined leaves the attribute off.
   */
  active?: boolean;
  /** For a button that is on or off. */
  pressed?: boolean;
  disabled?: boolean;
  testId?: string;
  onClick(): void;
  children: ReactNode;
}

/** Pressing it leaves the keyboard where it is. */
export function IconBtn({
  title,
  active,
  pressed,
  disabled,
  testId,
  onClick,
  children,
}: IconBtnProps): ReactNode {
  return (
    <button
      type="button"
      className="tp-ib"
      title={title}
      aria-label={title}
      aria-pressed={pressed}
      data-on={active || pressed || undefined}
      data-testid={testId}
      disabled={disabled}
      onMouseDown={keepFocus}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

/** What each kind of colour is chosen from. */
export const COLOR_MODE_PALETTE = {
  text: ['#000000', '#374151', '#e11d48', '#ea580c', '#f59e0b', '#16a34a', '#0891b2', '#2563eb', '#7c3aed'],
  highlight: [
    '#fef08a',
    '#bbf7d0',
    '#bfdbfe',
    '#fbcfe8',
    '#fde68a',
    '#c4b5fd',
    '#fed7aa',
    '#e2e8f0',
    '#ffffff',
  ],
  fill: ['#ffffff', '#f8fafc', '#0f172a', '#fee2e2', '#dcfce7', '#dbeafe', '#fef9c3', '#ede9fe', '#ffedd5'],
  border: ['#0f172a', '#64748b', '#cbd5e1', '#e11d48', '#16a34a', '#2563eb', '#f59e0b', '#7c3aed', '#0f766e'],
} as const;

/**
 * Taken from the palette's keys, so a new kind of colour fails the type check in
 * `COLOR_MODE_COMMAND` until it has a command there.
 */
export type ColorMode = keyof typeof COLOR_MODE_PALETTE;

export const COLOR_MODE_COMMAND: Readonly<Record<ColorMode, CommandName>> = {
  text: 'foreColor',
  highlight: 'backColor',
  fill: 'fillColor',
  border: 'borderColor',
};

/** What shapes are filled with. */
export const SHAPE_FILL_PALETTE = [
  '#f1f3f4',
  '#0f172a',
  '#e11d48',
  '#ea580c',
  '#f59e0b',
  '#16a34a',
  '#0891b2',
  '#2563eb',
  '#7c3aed',
] as const;

/** White needs an edge to be seen on white. */
const WHITE_RING = 'inset 0 0 0 1px #cbd5e1';

interface SwatchProps {
  color: string;
  selected?: boolean;
  disabled?: boolean;
  title: string;
  onClick(): void;
}

export function Swatch(props: SwatchProps): ReactNode {
  return <ColorButton {...props} className="tp-swatch tp-sm" />;
}

/**
 * Everything but the title may be left out, since each kind reads its own part: "custom" uses
 * `pickValue` and `onPick`, the others `onClick`.
 */
export interface TileProps extends Partial<SwatchProps> {
  kind?: 'color' | 'custom' | 'none';
  title: string;
  /** For a colour of one's own. */
  pickValue?: string;
  onPick?(color: string): void;
}

/** One place in a grid of colours. */
export function Tile({ kind = 'color', color = '', title, onClick, onPick, ...more }: TileProps): ReactNode {
  // The browser's own colour field, without `keepFocus`. It is a controlled input, so the caller
  // has to hand the picked colour back as `pickValue` for it to stay. React calls `onChange` on
  // each input event, so `onPick` can run several times while a colour is being chosen.
  if (kind === 'custom') {
    return (
      <input
        type="color"
        className="tp-swatch tp-fluid tp-plus"
        title={title}
        aria-label={title}
        value={more.pickValue ?? '#000000'}
        disabled={more.disabled}
        onChange={(event) => onPick?.(event.target.value)}
      />
    );
  }
  if (kind === 'none') {
    return (
      <button
        type="button"
        className="tp-swatch tp-fluid"
        data-none=""
        title={title}
        aria-label={title}
        disabled={more.disabled}
        onMouseDown={keepFocus}
        onClick={onClick}
      />
    );
  }
  const { selected, disabled } = more;
  // The fields are picked by name so that `pickValue` and `onPick` don't travel on to the button.
  // The empty function stands in because `ColorButton` requires an `onClick`.
  const button = { color, title, selected, disabled, onClick: onClick ?? (() => {}) };
  return <ColorButton {...button} className="tp-swatch tp-fluid" />;
}

function ColorButton({
  color,
  selected,
  disabled,
  title,
  onClick,
  className,
}: SwatchProps & { className: string }) {
  // Only this spelling counts as white, in either case: "#FFF" gets no ring. A selected white goes
  // without it because an inline shadow would override one that the stylesheet gives to the
  // selected state.
  const isWhite = color.toLowerCase() === '#ffffff' && !selected;
  return (
    <button
      type="button"
      className={className}
      style={{ background: color, ...(isWhite ? { boxShadow: WHITE_RING } : {}) }}
      title={title}
      aria-label={title}
      aria-pressed={selected}
      disabled={disabled}
      onMouseDown={keepFocus}
      onClick={onClick}
    />
  );
}

/** A row of colours. `canBeNone` puts the choice of none in front, which "transparent" stands for. */
export function ColorRow(props: {
  mode: ColorMode;
  /** Replaces the mode's own colours. */
  palette?: readonly string[];
  label: string;
  /**
   * Compared with `===`, so it has to be written just as in the palette, "#e11d48" and not
   * "#E11D48"; `toHexColor` gives that form. "transparent" marks the choice of none, and null
   * marks nothing.
   */
  color: string | null;
  canBeNone?: boolean;
  onPick(color: string): void;
}): ReactNode {
  // Each entry of the palette is also its React key and the key of its name: "#e11d48" is looked
  // up as `color.e11d48`. Entries therefore have to be unique and begin with "#".
  const { mode, palette = COLOR_MODE_PALETTE[mode], label, color, canBeNone, onPick } = props;
  const { t } = useTranslation();
  const row = useArrowRow();
  const none = t('format.noColor');
  return (
    <div {...row} className="lxp-swatches" role="group" aria-label={label}>
      {canBeNone && (
        <button
          type="button"
          className="tp-swatch tp-sm"
          data-none=""
          title={none}
          aria-label={none}
          aria-pressed={color === 'transparent' || undefined}
          onMouseDown={keepFocus}
          onClick={() => onPick('transparent')}
        />
      )}
      {palette.map((each) => (
        <Swatch
          key={each}
          color={each}
          selected={each === color}
          title={t(`color.${each.slice(1)}`)}
          onClick={() => onPick(each)}
        />
      ))}
    </div>
  );
}

/** A colour as pages write it, as "#" and six digits; null for none. */
export function toHexColor(color: string | null | undefined): string | null {
  // Null and undefined become an empty text, which no pattern below matches, so they end as null.
  const text = (color ?? '').trim().toLowerCase();
  const [, long, short] = /^#(?:([0-9a-f]{6})|([0-9a-f]{3}))$/.exec(text) ?? [];
  if (long) return `#${long}`;
  // Each digit is doubled: "#1af" becomes "#11aaff".
  if (short) return `#${[...short].map((digit) => digit + digit).join('')}`;
  // Browsers compute "transparent" to this value. It has to be caught before the channels are
  // read, which would turn it into "#000000".
  if (/^rgba\(0, ?0, ?0, ?0\)$/.test(text)) return null;
  // Reads the first three numbers, so "rgb(37, 99, 235)" gives "#2563eb". Any other alpha is
  // dropped, and a colour's name such as "red" gives null.
  const channels = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)/.exec(text)?.slice(1);
  return channels ? `#${channels.map(twoDigits).join('')}` : null;
}

/**
 * Rounds, caps at 255 and pads: "7.6" becomes "08", and "300" becomes "ff".
 */
function twoDigits(channel: string): string {
  return Math.min(Math.round(Number(channel)), 255)
    .toString(16)
    .padStart(2, '0');
}

/**
 * The browser moves the focus on mouse down. Preventing that leaves a text selection elsewhere in
 * place, and the click still comes.
 */
function keepFocus(event: MouseEvent): void {
  event.preventDefault();
}
