// The zoom control: a step out, the level, a step in. The level opens a menu in which any figure can be typed.
import { Check, Minus, Plus } from 'lucide-react';
import {
  type FormEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { NAMED_BAR_ATTR } from '../menus/bar-items.ts';
import { type EditorZoom, MOD, type ZoomLevel } from './editor-zoom.ts';
import { returnKeyboard, useKeyboardReturn } from './keyboard-return.ts';
import { FLOATS_ATTR } from './stage-reserve.ts';
import { MENU_LEVELS, typedZoom } from './zoom-levels.ts';

/** A page between two edges. */
function FitGlyph(): ReactNode {
  return (
    <svg
      width="16"
      height="16"
      viewBox="0 0 16 16"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      aria-hidden="true"
    >
      <path d="M1.5 3v10M14.5 3v10M4 8h8M6 5.8 3.8 8 6 10.2M10 5.8 12.2 8 10 10.2" strokeLinecap="round" />
    </svg>
  );
}

/** Floats where `zoom.place` says; without a place there is no control. */
export function ZoomControl({ zoom }: { zoom: EditorZoom }): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  // Used when Tab leaves the menu: the menu that held the focus goes away, so the focus is put on
  // the button that opened it.
  const close = () => {
    setOpen(false);
    trigger.current?.focus();
  };
  // Has to stay below the hooks, which React must meet in the same order on each render, with or
  // without a place.
  if (!zoom.place) return null;
  const shown = t('zoom.percent', { percent: Math.round(zoom.percent) });
  return (
    <div
      className="zm-pill"
      role="group"
      aria-label={t('zoom.zoom')}
      data-testid="zoom-pill"
      {...{ [FLOATS_ATTR]: 'zoom', [NAMED_BAR_ATTR]: '' }}
      data-lx-zoom-scope=""
      style={{ insetInlineEnd: zoom.place.right, bottom: zoom.place.bottom }}
    >
      <StepButton
        label={t('zoom.out')}
        keys={`${MOD}−`}
        icon={<Minus size={15} />}
        onClick={() => zoom.act('out')}
      />
      <button
        ref={trigger}
        type="button"
        className="zm-level"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-label={t('zoom.level', { level: shown })}
        title={t('zoom.choose')}
        data-testid="zoom-level"
        onClick={() => setOpen(!isOpen)}
      >
        {shown}
      </button>
      <StepButton
        label={t('zoom.in')}
        keys={`${MOD}+`}
        icon={<Plus size={15} />}
        onClick={() => zoom.act('in')}
      />
      {isOpen && (
        <ZoomMenu zoom={zoom} trigger={trigger.current} onClose={close} onLeave={() => setOpen(false)} />
      )}
    </div>
  );
}

/**
 * The look and behaviour that both steps share. The keys appear only in the tooltip; pressing them
 * is not handled here.
 */
function StepButton(props: { label: string; keys: string; icon: ReactNode; onClick(): void }): ReactNode {
  return (
    <button
      type="button"
      className="zm-step"
      onMouseDown={keepKeyboard}
      aria-label={props.label}
      title={`${props.label} (${props.keys})`}
      onClick={props.onClick}
    >
      {props.icon}
    </button>
  );
}

/** The person goes on writing while the page grows. */
function keepKeyboard(event: MouseEvent): void {
  // Cancelling the press keeps the focus where it was. The click still follows, so the step is
  // taken.
  event.preventDefault();
}

interface ZoomMenuProps {
  zoom: EditorZoom;
  /**
   * Read from a ref while rendering. That works because the menu opens only through a click on
   * this button, which is mounted by then.
   */
  trigger: HTMLElement | null;
  /** Closes and gives the keyboard back. */
  onClose(): void;
  /** Closes because the person has gone elsewhere. */
  onLeave(): void;
}

function ZoomMenu({ zoom, trigger, onClose, onLeave }: ZoomMenuProps): ReactNode {
  const { t } = useTranslation();
  const menu = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // Taken once, when the menu opens, and kept as text so that half-typed figures can stand. It
  // lives in the menu on purpose: typing renders only the menu, so `onLeave` stays the same
  // function and the effect below doesn't select the text again at each key.
  const [typed, setTyped] = useState(String(Math.round(zoom.percent)));
  useKeyboardReturn();
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
    const onPress = ({ target }: Event) => {
      // The trigger counts as inside. Otherwise the press would close the menu and the click that
      // follows would open it again.
      if (!menu.current?.contains(target as Node) && !trigger?.contains(target as Node)) onLeave();
    };
    document.addEventListener('mousedown', onPress);
    // A press inside an embedded frame sends no mousedown to this document, but it does take the
    // focus from the window.
    window.addEventListener('blur', onLeave);
    return () => {
      document.removeEventListener('mousedown', onPress);
      window.removeEventListener('blur', onLeave);
    };
  }, [trigger, onLeave]);
  // Shared by the rows and the typed figure. It closes through `onLeave`, since `onClose` would
  // put the focus on the trigger, and leaves the keyboard to `returnKeyboard`.
  const choose = (level: ZoomLevel) => {
    zoom.setLevel(level);
    onLeave();
    returnKeyboard();
  };
  const takeTyped = (event: FormEvent) => {
    // Enter in the field submits the form, which would otherwise load the page anew.
    event.preventDefault();
    const level = typedZoom(typed);
    // Text without a usable figure keeps the menu open and is selected, ready to be typed over.
    // "62,6" is taken as 63, and "9" as 25, the smallest level.
    if (level === null) field.current?.select();
    else choose(level);
  };
  // The order here is the order of the rows, and so also the order in which the arrows walk.
  const levels: ZoomLevel[] = [...(zoom.canFit ? (['fit'] as const) : []), ...MENU_LEVELS];
  return (
    <div
      ref={menu}
      className="ds-menu zm-menu"
      onKeyDown={(event) => moveInZoomMenu(event, menu.current!, field.current!, onClose, onLeave)}
    >
      <form className="zm-typed" onSubmit={takeTyped}>
        <input
          ref={field}
          className="ds-field"
          inputMode="numeric"
          autoComplete="off"
          aria-label={t('zoom.typed')}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <span aria-hidden="true">%</span>
      </form>
      <div role="menu" aria-label={t('zoom.zoom')}>
        {levels.map((level) => (
          <button
            key={level}
            type="button"
            className="ds-menu-row"
            role="menuitemradio"
            aria-checked={zoom.level === level}
            tabIndex={-1}
            onClick={() => choose(level)}
          >
            <span className="zm-check">{zoom.level === level && <Check size={15} aria-hidden="true" />}</span>
            {level === 'fit' ? t('zoom.fit') : t('zoom.percent', { percent: level })}
            {level === 'fit' && <FitGlyph />}
          </button>
        ))}
      </div>
    </div>
  );
}

/** The field stands above the rows: arrows go from it to the rows, and from the first row back to it. */
function moveInZoomMenu(
  event: KeyboardEvent,
  menu: HTMLElement,
  field: HTMLInputElement,
  onClose: () => void,
  onLeave: () => void,
): void {
  // Read from the DOM at each key, so the row for fitting is counted only when it is there.
  const rows = [...menu.querySelectorAll<HTMLElement>('[role="menuitemradio"]')];
  const place = rows.indexOf(document.activeElement as HTMLElement);
  const isInField = document.activeElement === field;
  // Both keys also reach the `preventDefault` at the end. For Tab this matters: the browser would
  // otherwise move on from the trigger that `onClose` has just focused.
  if (event.key === 'Escape') onLeave();
  else if (event.key === 'Tab') onClose();
  else if (event.key === 'ArrowUp' && place === 0) {
    field.focus();
    field.select();
  } else {
    // Home and End are missing for the field, where they move the caret.
    const next = isInField
      ? { ArrowDown: 0, ArrowUp: rows.length - 1 }[event.key]
      : { ArrowDown: place + 1, ArrowUp: place - 1, Home: 0, End: rows.length - 1 }[event.key];
    // Digits, Enter and other keys without a meaning here pass untouched, so that the field can be
    // typed in and submitted and a focused row can be pressed.
    if (next === undefined) return;
    // The remainder leads from the last row to the first: with seven rows, 7 % 7 is 0.
    rows.at(next % rows.length)?.focus();
  }
  event.preventDefault();
  event.stopPropagation();
}
