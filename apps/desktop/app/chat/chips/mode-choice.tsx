// Whether something is written together with Vyr or built in one go. Vyr asks, and its two suggested replies are the answers.
import { type CSSProperties, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './chips.css';
import { writeOn } from './run-chip.tsx';

export type ChatMode = 'cowrite' | 'build';

export interface ModeChoice {
  /** The reply, as it is sent. */
  text: string;
  mode: ChatMode;
}

/** Nothing unless exactly one reply names Vyr and one names Auto. */
export function modeChoicesOf(replies: readonly string[]): [ModeChoice, ModeChoice] | undefined {
  // A reply that names both words is dropped from both sides, so a question like "Vyr or Auto?"
  // doesn't spoil the choice.
  const naming = (name: RegExp, other: RegExp) =>
    replies.filter((text) => name.test(text) && !other.test(text));
  const [vyr, ...moreVyr] = naming(VYR, AUTO);
  const [auto, ...moreAuto] = naming(AUTO, VYR);
  // A second reply for either side makes the choice unclear, so there is none.
  if (!vyr || !auto || moreVyr.length + moreAuto.length > 0) return undefined;
  return [
    { text: vyr, mode: 'cowrite' },
    { text: auto, mode: 'build' },
  ];
}

/**
 * Whole words only, in any case. Without the g flag, `test` keeps no position between replies.
 */
const VYR = /\bvyr\b/i;
const AUTO = /\bauto\b/i;

export interface ModeChoiceProps {
  choices: readonly ModeChoice[];
  picked: ChatMode;
  /** Another one is looked at with the arrow keys. */
  onPick(mode: ChatMode): void;
  onChoose(choice: ModeChoice): void;
  disabled?: boolean;
}

/**
 * The parent holds `picked`: arrow keys report through `onPick`, a press through `onChoose`. Only
 * the picked button can be reached with Tab, so the row is a single stop.
 */
export function ChatModeChoice({ choices, picked, onPick, onChoose, disabled }: ModeChoiceProps): ReactNode {
  const { t } = useTranslation();
  const row = useRef<HTMLDivElement>(null);

  function move(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (!step || disabled) return;
    // Arrow keys would otherwise scroll the page.
    event.preventDefault();
    const from = choices.findIndex(({ mode }) => mode === picked);
    // Adding the length keeps the sum from going below zero: from 0 with step -1 of 2, (0 - 1 + 2)
    // % 2 is 1.
    const next = (from + step + choices.length) % choices.length;
    onPick(choices[next]!.mode);
    // Finds the button by position, so the row may hold no buttons but the choices, in their
    // order. A tabIndex of -1 still allows focus from code.
    row.current?.querySelectorAll('button')[next]?.focus();
  }

  return (
    <div
      ref={row}
      className="cht-next cht-choice"
      role="group"
      aria-label={t('chat.modeChoice.label')}
      onKeyDown={move}
    >
      {choices.map((choice, position) => {
        const isPicked = choice.mode === picked;
        return (
          <button
            key={choice.mode}
            type="button"
            className="cht-sug cht-sug-sm"
            style={{ '--i': position } as CSSProperties}
            aria-current={isPicked || undefined}
            data-picked={isPicked ? '' : undefined}
            tabIndex={isPicked ? 0 : -1}
            disabled={disabled}
            onClick={() => {
              // The choice is reported first; then, with a fine pointer, the focus goes to the
              // message field.
              onChoose(choice);
              writeOn();
            }}
          >
            <span dir="auto">{choice.text}</span>
          </button>
        );
      })}
    </div>
  );
}

/**
 * Both axes work, as a row of chips may wrap. Other keys have no step and are left alone.
 */
const STEPS: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };
