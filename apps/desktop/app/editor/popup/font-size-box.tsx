// The field for the size of selected text: any size can be typed, the usual ones are offered.
import { type ReactNode, useId, useState } from 'react';

/** In pixels, as every size here. */
export const FONT_SIZE_SUGGESTIONS = [11, 12, 13, 14, 16, 18, 20, 24, 28, 32, 40, 48, 64, 80] as const;

const SMALLEST = 6;
const LARGEST = 400;

/** The size that a person typed, as a whole number that text can have; null for anything else. */
export function fontSizeFromInput(typed: string): number | null {
  const [, figure] = /^(\d+(?:[.,]\d+)?)\s*(?:px)?$/i.exec(typed.trim()) ?? [];
  const size = Math.round(Number(figure?.replace(',', '.')));
  return size > 0 ? held(size) : null;
}

/** The number at the start of a text, as a size that text can have: a whole one, or in halves. Null when there is none. */
export function clampFontSize(typed: string, inHalves = false): number | null {
  const size = inHalves
    ? Math.round(Number.parseFloat(typed.replace(',', '.')) * 2) / 2
    : Number.parseInt(typed, 10);
  return Number.isNaN(size) ? null : held(size);
}

function held(size: number): number {
  return Math.min(Math.max(size, SMALLEST), LARGEST);
}

export function FontSizeBox({ label, onApply }: { label: string; onApply(size: number): void }): ReactNode {
  const [typed, setTyped] = useState('');
  const listId = useId();
  const commit = (text: string) => {
    const size = fontSizeFromInput(text);
    if (size !== null) onApply(size);
  };
  return (
    <>
      <input
        className="ds-field lxp-size"
        type="text"
        inputMode="decimal"
        autoComplete="off"
        list={listId}
        placeholder={label}
        title={label}
        aria-label={label}
        value={typed}
        onChange={(event) => {
          const { value } = event.target;
          setTyped(value);
          if (isPick(event.nativeEvent)) commit(value);
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          event.preventDefault();
          commit(typed);
        }}
      />
      <datalist id={listId}>
        {FONT_SIZE_SUGGESTIONS.map((size) => (
          <option key={size} value={size} />
        ))}
      </datalist>
    </>
  );
}

/** A change that nobody typed: an offered size was chosen. */
function isPick(event: Event): boolean {
  const { inputType } = event as InputEvent;
  return !inputType || inputType === 'insertReplacementText';
}
