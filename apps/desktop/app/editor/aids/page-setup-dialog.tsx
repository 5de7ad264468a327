// Asks for the paper of a document: one long sheet or pages, their size, how they lie and how wide their margins are.
import { type ReactNode, useId, useState } from 'react';
import type { DocPageSetup } from '#shared/documents/page-setup.ts';
import type { PageSetupChange } from '#shared/documents/tool-commands.ts';
import {
  DOC_MODES,
  DOC_PAGE_MARGINS,
  DOC_PAGE_ORIENTATIONS,
  DOC_PAGE_SIZES,
  type DocMode,
  type DocPageOrientation,
  type DocPageSize,
} from '#shared/page/format/document-values.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import {
  QuietDialog,
  QuietField,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../core/words/translate.ts';

/**
 * The setup is where the choices start and the change is where they end; in between, nothing is
 * told to the caller. Applying doesn't call onClose, so closing after it is up to whoever handles
 * onApply.
 */
export interface PageSetupDialogProps {
  t: Translate;
  setup: DocPageSetup;
  onClose(): void;
  onApply(change: PageSetupChange): void;
}

/**
 * Keeps a draft of the four values and hands over all of them at once, including those that
 * weren't touched. Closing without applying therefore leaves the page as it was.
 */
export function PageSetupDialog({ t, setup, onClose, onApply }: PageSetupDialogProps): ReactNode {
  // The setup is read into the draft only on the first render; a setup that changes while the
  // dialog is open doesn't replace what was chosen.
  const [mode, setMode] = useState(setup.mode);
  const [size, setSize] = useState(setup.size);
  const [orientation, setOrientation] = useState(setup.orientation);
  // Kept as the text of a length with its unit, which is also what gets applied.
  const [margin, setMargin] = useState(setup.margin);
  // A margin that the page came with stays on offer.
  const margins = [...new Set([...DOC_PAGE_MARGINS, setup.margin])];
  // The set above lists a margin once even when the page's own is one of the usual ones, which
  // Choice needs because it uses the values as keys. The inch sign is only for the eye: '0.75in'
  // reads 0.75″ but is still applied as '0.75in', and a length in another unit is shown unchanged.
  return (
    <QuietDialog
      title={t('pageSetup.title')}
      onClose={onClose}
      testId="page-setup-dialog"
      footer={
        <QuietPrimary onClick={() => onApply({ mode, size, orientation, margin })}>
          {t('docfmt.apply')}
        </QuietPrimary>
      }
    >
      <div className="qd-field">
        <Segments<DocMode>
          name={t('pageSetup.layout')}
          options={DOC_MODES.map((id) => ({ id, label: t(`pageSetup.${id}`) }))}
          chosen={mode}
          onChoose={setMode}
        />
      </div>
      <Choice<DocPageSize>
        label={t('pageSetup.size')}
        value={size}
        options={DOC_PAGE_SIZES.map((id) => [id, t(`pageSetup.${id}`)])}
        onChoose={setSize}
      />
      <div className="qd-field">
        <Segments<DocPageOrientation>
          name={t('pageSetup.orientation')}
          options={DOC_PAGE_ORIENTATIONS.map((id) => ({ id, label: t(`pageSetup.${id}`) }))}
          chosen={orientation}
          onChoose={setOrientation}
        />
      </div>
      <Choice
        label={t('pageSetup.margin')}
        value={margin}
        options={margins.map((length) => [length, length.replace(/([\d.]+)\s*in$/, '$1″')])}
        onChoose={setMargin}
      />
    </QuietDialog>
  );
}

/**
 * A select that keeps no state: it shows the value it is given and reports a new one. The value
 * has to be among the options, or the select can't show it. The type parameter carries the
 * caller's narrow set of values through to onChoose, and the cast there holds because the options
 * come from that same set.
 */
function Choice<Value extends string>(props: {
  label: string;
  value: Value;
  options: (readonly [value: Value, label: string])[];
  onChoose(value: Value): void;
}): ReactNode {
  // Ties the label to its select; both size and margin use this component, so a fixed id would
  // occur twice in the dialog.
  const field = useId();
  return (
    <QuietField label={props.label} htmlFor={field}>
      <select
        id={field}
        className={quietInputClass}
        value={props.value}
        onChange={(event) => props.onChoose(event.target.value as Value)}
      >
        {props.options.map(([value, label]) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
    </QuietField>
  );
}
