// The dialog that exports a page: the formats, then whether its pages carry a code, then how the work goes.
import {
  BookOpen,
  CodeXml,
  FileText,
  FileType,
  Globe,
  type LucideIcon,
  Presentation,
  QrCode,
  Sheet,
  Table,
} from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { isPressed } from '#shared/frame/shortcuts.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import type { ExportChooser } from './chooser-state.ts';
import { type ExportOption, progressKey } from './format-options.ts';
import './chooser.css';

export function ExportChooserScreen({ about }: OverlayProps<ExportChooser>): ReactNode {
  const phase = useStore(about.view, (view) => view.phase);
  // In these phases the chooser lives on without a dialog. `ChooserDialog` is unmounted here, so
  // its hooks run only while something is on screen.
  if (phase === 'publishing' || phase === 'hidden' || phase === 'settled') return null;
  return <ChooserDialog chooser={about} />;
}

/**
 * Holds the phases that `ExportChooserScreen` lets through. The cast in `ChooserDialog` hides a
 * gap from the type checker, so a new visible phase needs its title here too.
 */
const TITLES = {
  choosing: 'export.choose.title',
  qr: 'export.qr.title',
  working: 'export.progress.title',
  failed: 'export.progress.failedTitle',
} as const;

/**
 * One dialog stays up from the choice to the end of the work; only its title, body and buttons
 * change with the phase.
 */
function ChooserDialog({ chooser }: { chooser: ExportChooser }): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  const { phase } = useStore(chooser.view);
  return (
    <QuietDialog
      title={t(TITLES[phase as keyof typeof TITLES])}
      subtitle={phase === 'choosing' ? t('export.choose.lede') : undefined}
      width={480}
      testId="export-chooser"
      onClose={chooser.close}
      footer={<Buttons chooser={chooser} />}
    >
      {phase === 'choosing' && <Formats chooser={chooser} />}
      {phase === 'qr' && (
        <div className="xc-told">
          <QrCode size={40} strokeWidth={1.5} aria-hidden="true" />
          <p>{t('export.qr.body')}</p>
        </div>
      )}
      {(phase === 'working' || phase === 'failed') && <Progress chooser={chooser} />}
    </QuietDialog>
  );
}

function Buttons({ chooser }: { chooser: ExportChooser }): ReactNode {
  const { t } = useTranslation();
  const { phase } = useStore(chooser.view);
  const main = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Each change of phase can remove the button that had the focus. The effect runs once the new
    // buttons are in place, so the ref already points to the right one. While choosing, the focus
    // is left to the selected row, which carries `data-autofocus`.
    if (phase === 'qr' || phase === 'failed') main.current?.focus();
  }, [phase]);
  // Work under way offers nothing to press; `Progress` takes the focus instead.
  if (phase === 'working') return null;
  if (phase === 'qr') {
    return (
      <>
        <QuietGhost data-testid="export-qr-no" onClick={() => chooser.answerQr(false)}>
          {t('export.qr.no')}
        </QuietGhost>
        <QuietPrimary ref={main} data-testid="export-qr-yes" onClick={() => chooser.answerQr(true)}>
          {t('export.qr.yes')}
        </QuietPrimary>
      </>
    );
  }
  // Choosing and failing share one pair of buttons and differ only in the words: a retry is the
  // same `confirm` as the first attempt.
  const isFailed = phase === 'failed';
  return (
    <>
      <QuietGhost data-testid="export-cancel" onClick={chooser.close}>
        {t(isFailed ? 'export.progress.close' : 'common.cancel')}
      </QuietGhost>
      <QuietPrimary ref={main} data-testid="export-confirm" onClick={chooser.confirm}>
        {t(isFailed ? 'export.progress.retry' : 'export.choose.confirm')}
      </QuietPrimary>
    </>
  );
}

function Formats({ chooser }: { chooser: ExportChooser }): ReactNode {
  const { t } = useTranslation();
  const selected = useStore(chooser.view, (view) => view.format);
  // `compactFrom` is an index into the options: with five options and a value of 3, three get full
  // rows and two go under the second heading. With nothing left over, that heading is omitted.
  const { options, compactFrom } = chooser.options;
  const list = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // Listens on the document, so the arrows change the format even while a button in the footer
    // has the focus.
    const onKey = (event: globalThis.KeyboardEvent) => {
      // It has opened this, and may still be held.
      if (isPressed(event, 'print')) event.preventDefault();
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
      event.preventDefault();
      chooser.step(event.key === 'ArrowDown' ? 1 : -1);
      // The new format is read from the store after the step. `selected` would be the value from
      // the render in which this listener was made. The row is already in the DOM, since each
      // option has one whether selected or not.
      list.current?.querySelector<HTMLElement>(`[data-format="${chooser.view.get().format}"]`)?.focus();
    };
    document.addEventListener('keydown', onKey);
    return () => document.removeEventListener('keydown', onKey);
  }, [chooser]);

  const row = (option: ExportOption, isCompact: boolean) => (
    <FormatRow
      key={option.id}
      option={option}
      isCompact={isCompact}
      isSelected={option.id === selected}
      chooser={chooser}
    />
  );
  const compact = options.slice(compactFrom);
  // Worked out for the selected format on each render; null or a missing `noteOn` leaves the
  // paragraph out.
  const note = chooser.options.noteOn?.(selected);
  return (
    <div ref={list} className="xc-formats" role="radiogroup" aria-label={t('export.choose.title')}>
      {options.slice(0, compactFrom).map((option) => row(option, false))}
      {compact.length > 0 && (
        <>
          <h3 className="xc-more">{t('export.choose.more')}</h3>
          <div className="xc-compact">{compact.map((option) => row(option, true))}</div>
        </>
      )}
      {note && (
        <p className="xc-note" role="status">
          {note}
        </p>
      )}
    </div>
  );
}

/**
 * The record type demands an icon for each export format, so a new one doesn't compile until it is
 * added here.
 */
const ICONS: Record<ExportFormat, LucideIcon> = {
  pdf: FileText,
  pptx: Presentation,
  docx: FileType,
  xlsx: Sheet,
  csv: Table,
  md: CodeXml,
  txt: FileText,
  html: Globe,
  odt: FileType,
  rtf: FileType,
  epub: BookOpen,
};

/**
 * One radio of the group. Only the selected row can be reached with Tab, and the arrows handled in
 * `Formats` move between the rows. A click merely selects; a double click or Enter goes on with
 * the export.
 */
function FormatRow(props: {
  option: ExportOption;
  isCompact: boolean;
  isSelected: boolean;
  chooser: ExportChooser;
}): ReactNode {
  const { option, isCompact, isSelected, chooser } = props;
  const Icon = ICONS[option.id];
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    // Enter on a button would also click it, which only selects. That click is held back, so that
    // the key means confirming alone.
    event.preventDefault();
    chooser.confirm();
  };
  return (
    <button
      type="button"
      role="radio"
      aria-checked={isSelected}
      tabIndex={isSelected ? 0 : -1}
      className="xc-row"
      data-compact={isCompact || undefined}
      data-format={option.id}
      data-testid={option.testid}
      data-autofocus={isSelected || undefined}
      title={isCompact ? option.hint : undefined}
      aria-description={isCompact ? option.hint : undefined}
      onClick={() => chooser.select(option.id)}
      onDoubleClick={chooser.confirm}
      onKeyDown={onKeyDown}
    >
      <Icon size={isCompact ? 16 : 22} strokeWidth={1.6} aria-hidden="true" />
      <span>
        <span className="xc-label">{option.label}</span>
        {!isCompact && <span className="xc-hint">{option.hint}</span>}
      </span>
    </button>
  );
}

/**
 * How long the work has gone on decides the hint, by the chooser's `pace`. After a failure the
 * pace no longer counts.
 */
const PACES = {
  normal: 'export.progress.hint',
  slow: 'export.progress.slow',
  verySlow: 'export.progress.verySlow',
} as const;

/**
 * Shows both the running and the failed export in one element, whose role turns from `status` to
 * `alert` on failure. An empty message falls back to the general title.
 */
function Progress({ chooser }: { chooser: ExportChooser }): ReactNode {
  const { t } = useTranslation();
  const { phase, format, pace, message } = useStore(chooser.view);
  const isFailed = phase === 'failed';
  const told = useRef<HTMLDivElement>(null);
  // The button that had the keyboard is gone, and nothing is to be pressed meanwhile.
  useEffect(() => {
    // Runs on mounting and again when a retry turns failure back into work. On failure the focus
    // is left to `Buttons`, which gives it to the retry. The element can take it only because of
    // its `tabIndex` of -1.
    if (!isFailed) told.current?.focus();
  }, [isFailed]);
  return (
    <div
      ref={told}
      className="xc-told"
      role={isFailed ? 'alert' : 'status'}
      tabIndex={-1}
      data-testid="export-progress"
    >
      {!isFailed && <span className="ds-spinner" aria-hidden="true" />}
      <div>
        <p className="xc-label">
          {isFailed ? message || t('export.progress.failedTitle') : t(progressKey(format))}
        </p>
        <p className="xc-hint">{t(isFailed ? 'export.progress.failedHint' : PACES[pace])}</p>
        {!isFailed && <p className="xc-note">{t('export.progress.closeNote')}</p>}
      </div>
    </div>
  );
}
