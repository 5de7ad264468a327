// What the menus can't say in a row: how the border of a paragraph looks, and the number that a list begins with.
import { type ReactNode, useId, useState } from 'react';
import { BORDER_SIDES, type BorderSides, type BorderSpec } from '#shared/documents/tool-commands.ts';
import {
  QuietDialog,
  QuietField,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { ColorRow, ensureToolPartsStyles } from '../popup/tools/tool-parts.tsx';
import './document-dialogs.css';

/**
 * Both dialogs only report through their own onApply; closing afterwards is left to the caller.
 */
interface DialogProps {
  t: Translate;
  onClose(): void;
}

/**
 * Fills in what the paragraph doesn't tell: a border known only by its sides opens with a width of
 * 1, a padding of 4 and this colour.
 */
const USUAL = { width: 1, padPt: 4, color: '#0f172a' };

/** `now` is how the paragraph looks. The colour behind the words stays, unless another one is chosen. */
export function BorderDialog(
  props: DialogProps & { now: BorderSpec | undefined; onApply(border: BorderSpec): void },
): ReactNode {
  const { t, onClose, onApply } = props;
  const now = { ...USUAL, ...props.now };
  // A paragraph without a border opens on 'box', so that Apply gives it one at once. 'none' has to
  // be chosen on purpose.
  const [sides, setSides] = useState<BorderSides>(now.sides && now.sides !== 'none' ? now.sides : 'box');
  // Width and padding are kept as typed, so the field can be empty for a moment while a number is
  // replaced; they become numbers only on applying.
  const [width, setWidth] = useState(String(now.width));
  const [padPt, setPadPt] = useState(String(now.padPt));
  const [color, setColor] = useState(now.color);
  // Undefined means that no fill was picked here, which is not the same as 'none', the choice to
  // take it away.
  const [fill, setFill] = useState<string>();
  const field = useId();
  const hasLine = sides !== 'none';
  // What the colour row shows: the new pick, else the paragraph's own fill, else nothing. 'none'
  // is a text, so it counts as a pick and doesn't fall through to the old fill.
  const behind = fill ?? now.fill ?? null;
  ensureToolPartsStyles();
  // Leaves out what doesn't apply, since spreading false adds no keys. With sides 'none' and no
  // fill picked, only the sides are sent; with 'left', a width of '3' and a new fill, everything
  // is.
  const apply = () =>
    onApply({
      sides,
      ...(hasLine && { width: pointsOf(width, 1), padPt: pointsOf(padPt, 4), color }),
      ...(fill !== undefined && { fill }),
    });
  return (
    <QuietDialog
      title={t('paragraph.borderTitle')}
      onClose={onClose}
      testId="border-dialog"
      footer={<QuietPrimary onClick={apply}>{t('docfmt.apply')}</QuietPrimary>}
    >
      <QuietField label={t('paragraph.sides')} htmlFor={field}>
        <select
          id={field}
          className={quietInputClass}
          value={sides}
          onChange={(event) => setSides(event.target.value as BorderSides)}
        >
          {BORDER_SIDES.map((value) => (
            <option key={value} value={value}>
              {t(`paragraph.sides.${value}`)}
            </option>
          ))}
        </select>
      </QuietField>
      {hasLine && (
        <>
          <NumberField
            label={t('paragraph.width')}
            value={width}
            min={0.5}
            max={6}
            step={0.5}
            onChange={setWidth}
          />
          <NumberField label={t('paragraph.room')} value={padPt} min={0} max={36} onChange={setPadPt} />
          <div className="qd-field dd-colors">
            <span aria-hidden="true">{t('paragraph.color')}</span>
            <ColorRow mode="border" label={t('paragraph.color')} color={color} onPick={setColor} />
          </div>
        </>
      )}
      <div className="qd-field dd-colors">
        <span aria-hidden="true">{t('paragraph.fill')}</span>
        <ColorRow
          mode="fill"
          label={t('paragraph.fill')}
          color={behind === 'none' ? 'transparent' : behind}
          canBeNone
          onPick={(picked) => setFill(picked === 'transparent' ? 'none' : picked)}
        />
      </div>
    </QuietDialog>
  );
}

export function ListStartDialog({
  t,
  onClose,
  onApply,
}: DialogProps & { onApply(number: number): void }): ReactNode {
  // Kept as text for the same reason as the widths above; the number is worked out anew on each
  // render.
  const [typed, setTyped] = useState('1');
  // An empty field becomes 0 here, which the lower limit then refuses.
  const number = Number(typed);
  // Guards the button and Enter alike, because the limits on the input element don't stop someone
  // from typing 0, 2.5 or 10000.
  const isNumber = Number.isInteger(number) && number >= 1 && number <= MOST;
  return (
    <QuietDialog
      title={t('paragraph.listStartTitle')}
      subtitle={t('paragraph.listStartLede')}
      onClose={onClose}
      testId="list-start-dialog"
      footer={
        <QuietPrimary disabled={!isNumber} onClick={() => onApply(number)}>
          {t('docfmt.apply')}
        </QuietPrimary>
      }
    >
      <NumberField
        label={t('paragraph.listStart')}
        value={typed}
        min={1}
        max={MOST}
        onChange={setTyped}
        onEnter={() => isNumber && onApply(number)}
      />
    </QuietDialog>
  );
}

/**
 * Used both for the field's limit and for the check, so the two stay the same.
 */
const MOST = 9999;

/**
 * Passes on the raw text and judges nothing; turning it into a number and refusing it is left to
 * the dialog.
 */
function NumberField(props: {
  label: string;
  value: string;
  min: number;
  max: number;
  step?: number;
  onChange(value: string): void;
  onEnter?(): void;
}): ReactNode {
  const { label, value, min, max, step = 1, onChange, onEnter } = props;
  const field = useId();
  return (
    <QuietField label={label} htmlFor={field}>
      <input
        id={field}
        className={quietInputClass}
        type="number"
        inputMode="decimal"
        value={value}
        min={min}
        max={max}
        step={step}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // Without an onEnter the key keeps its usual effect. With one it is held back even if
          // the dialog then refuses the number.
          if (event.key !== 'Enter' || !onEnter) return;
          event.preventDefault();
          onEnter();
        }}
      />
    </QuietField>
  );
}

/**
 * Falls back only when no number can be read: '' gives the usual value, while '0' stays 0, which a
 * padding may well be.
 */
function pointsOf(typed: string, usual: number): number {
  const points = Number.parseFloat(typed);
  return Number.isNaN(points) ? usual : points;
}
