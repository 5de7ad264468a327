// Asks for the words that stand faintly behind every page of a document.
import { type ReactNode, useId, useState } from 'react';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../core/words/translate.ts';
import './document-dialogs.css';

export interface WatermarkDialogProps {
  t: Translate;
  onClose(): void;
  /** An empty text takes the watermark away. */
  onApply(text: string): void;
}

/**
 * Each name is the end of a translation key: 'presetDraft' is looked up as
 * `watermark.presetDraft`.
 */
const PRESETS = ['presetDraft', 'presetConfidential', 'presetSample', 'presetDoNotCopy'] as const;
const MOST_LETTERS = 40;

export function WatermarkDialog({ t, onClose, onApply }: WatermarkDialogProps): ReactNode {
  // The function runs on the first render only, so a later change of `t` leaves the person's text
  // as it is.
  const [text, setText] = useState(() => t('watermark.presetDraft'));
  const field = useId();
  // Text of nothing but spaces becomes empty and disables the apply button. Otherwise it would
  // reach `onApply` as '', which means removal. The field keeps the untrimmed text, so that a
  // space can be typed between two words.
  const trimmed = text.trim();
  return (
    <QuietDialog
      title={t('watermark.title')}
      subtitle={t('watermark.lede')}
      onClose={onClose}
      testId="watermark-dialog"
      footer={
        <>
          <QuietGhost onClick={() => onApply('')}>{t('watermark.remove')}</QuietGhost>
          <QuietPrimary disabled={!trimmed} onClick={() => onApply(trimmed)}>
            {t('docfmt.apply')}
          </QuietPrimary>
        </>
      }
    >
      <div className="dd-sheet" aria-hidden="true">
        <span className="dd-watermark">{text || ' '}</span>
      </div>
      <QuietField label={t('watermark.text')} htmlFor={field}>
        <input
          id={field}
          className={quietInputClass}
          data-autofocus=""
          maxLength={MOST_LETTERS}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
      </QuietField>
      <div className="dd-presets">
        {PRESETS.map((preset) => {
          // Which preset is pressed follows from the field alone. Typing one more letter, even a
          // space, releases the button, and typing a preset's exact words presses it.
          const words = t(`watermark.${preset}`);
          return (
            <button key={preset} type="button" aria-pressed={words === text} onClick={() => setText(words)}>
              {words}
            </button>
          );
        })}
      </div>
    </QuietDialog>
  );
}
