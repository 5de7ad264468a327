// A place in a sentence that can say something else: pressed, it shows what it could say.
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { nextFocus } from '../../../core/kit/dialogs/focus.ts';
import { placeFor, type SlotPlace } from './place-for.ts';

export interface SlotChoice<Value extends string> {
  value: Value;
  label: string;
  /** What it means for later. */
  note?: string;
}

export interface SlotMenuProps<Value extends string> {
  /** What is chosen here. */
  label: string;
  /** How the sentence says it. */
  words: string;
  value: Value;
  choices: readonly SlotChoice<Value>[];
  disabled: boolean;
  onChoose(value: Value): void;
}

const STEPS: Record<string, boolean> = { ArrowUp: true, ArrowDown: false };

export function SlotMenu<Value extends string>(props: SlotMenuProps<Value>): ReactNode {
  const { label, words, value, choices, disabled, onChoose } = props;
  const slot = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<SlotPlace | null>(null);
  useEffect(() => {
    if (!place) return;
    menu.current?.querySelector<HTMLElement>('[aria-checked="true"]')?.focus({ preventScroll: true });
    const away = ({ target }: Event): void => {
      if (!menu.current?.contains(target as Node) && !slot.current?.contains(target as Node)) setPlace(null);
    };
    const close = (): void => setPlace(null);
    window.addEventListener('pointerdown', away, true);
    window.addEventListener('resize', close);
    return () => {
      window.removeEventListener('pointerdown', away, true);
      window.removeEventListener('resize', close);
    };
  }, [place]);

  function close(): void {
    setPlace(null);
    slot.current?.focus({ preventScroll: true });
  }
  function onKeyDown(event: KeyboardEvent): void {
    const { key } = event;
    event.stopPropagation();
    if (key === 'Escape' || key === 'Tab') {
      event.preventDefault();
      close();
    } else if (key in STEPS) {
      event.preventDefault();
      const rows = [...menu.current!.querySelectorAll<HTMLElement>('button')];
      const now = rows.indexOf(document.activeElement as HTMLElement);
      rows[nextFocus(now, rows.length, STEPS[key]!)]!.focus();
    }
  }
  return (
    <>
      <button
        ref={slot}
        type="button"
        className="ru-slot"
        aria-haspopup="menu"
        aria-expanded={place !== null}
        title={label}
        disabled={disabled}
        onClick={() => setPlace(place ? null : placeFor(slot.current!.getBoundingClientRect()))}
      >
        {words}
        <ChevronDown size={14} aria-hidden="true" />
      </button>
      {place &&
        createPortal(
          <div
            ref={menu}
            className="ds-menu ru-slot-menu"
            role="menu"
            aria-label={label}
            style={place}
            onKeyDown={onKeyDown}
          >
            {choices.map((choice) => (
              <button
                key={choice.value}
                type="button"
                role="menuitemradio"
                aria-checked={choice.value === value}
                onClick={() => {
                  onChoose(choice.value);
                  close();
                }}
              >
                <span>{choice.label}</span>
                {choice.note && <small>{choice.note}</small>}
              </button>
            ))}
          </div>,
          document.body,
        )}
    </>
  );
}
