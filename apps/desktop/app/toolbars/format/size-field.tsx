// The field for the size of text in every bar. Enter and leaving it apply a size, Escape gives the old one back.
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { SIZE_WHERE_LEFT } from '#shared/frame/toolbar-action.ts';
import { WORDS_ATTR } from '../../editor/menus/bar-items.ts';
import { clampFontSize } from '../../editor/popup/font-size-box.tsx';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import { ensureEditorBarStyles } from '../bar/bar-styles.ts';

export interface SizeFieldProps {
  /** What the selection has; nothing when it is known to have several. */
  size: number | undefined;
  label: string;
  /** They have halves. */
  inPoints?: boolean;
  disabled?: boolean;
  testId?: string;
  /** More words that find it. */
  words?: string;
  /** The command says for what: a field that is left by a press into the page is not for what that has chosen. */
  onApply(size: number, command: 'fontSize' | typeof SIZE_WHERE_LEFT): void;
}

export function SizeField({
  size,
  label,
  inPoints,
  disabled,
  testId,
  words,
  onApply,
}: SizeFieldProps): ReactNode {
  ensureEditorBarStyles();
  const [typed, setTyped] = useState<string | null>(null);
  const isDropped = useRef(false);
  const isEntered = useRef(false);
  const shown = size === undefined ? '' : String(size);
  const unit = inPoints ? 'pt' : 'px';

  const finish = () => {
    const wanted = isDropped.current || typed === null ? null : clampFontSize(typed, inPoints);
    // Not all that is selected need have the size that is shown.
    const isMeant = isEntered.current || wanted !== size;
    const command = isEntered.current ? 'fontSize' : SIZE_WHERE_LEFT;
    isDropped.current = false;
    isEntered.current = false;
    setTyped(null);
    if (wanted !== null && isMeant) onApply(wanted, command);
  };
  const onKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    // Escape is the field's here, not the popover's around it.
    event.stopPropagation();
    isDropped.current = event.key === 'Escape';
    isEntered.current = event.key === 'Enter';
    event.currentTarget.blur();
    // Where nothing is applied, no command leads back to the text.
    returnKeyboard();
  };
  return (
    <span className="eb-size" data-unit={unit}>
      <input
        type="text"
        inputMode="decimal"
        autoComplete="off"
        value={typed ?? shown}
        disabled={disabled}
        aria-label={`${label} (${unit})`}
        title={`${label} (${unit})`}
        data-testid={testId}
        {...{ [WORDS_ATTR]: words }}
        onFocus={(event) => event.currentTarget.select()}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={onKey}
        onBlur={finish}
      />
    </span>
  );
}
