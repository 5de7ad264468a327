// In which somebody tells the makers of a problem. They see everything that goes with it, and can take it out.
import { type ReactNode, useId, useRef } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { DrawnCheck } from '../../../core/kit/marks/drawn-check.tsx';
import { SUPPORT } from '../../../core/settings.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../sheets/sheet.tsx';
import { FactList } from './fact-list.tsx';
import { LogChoice } from './log-choice.tsx';
import { PictureChoice } from './picture-choice.tsx';
import './report.css';
import type { ReportKind } from './report-payload.ts';
import { type ReportOptions, useReport } from './use-report.ts';

/**
 * What the report hook needs, and a way to close. The sheet keeps `onClose` for itself and hands
 * the rest to the hook.
 */
export interface ReportSheetProps extends ReportOptions {
  onClose(): void;
}

/**
 * In the order in which they are offered. Each id is also the end of two translation keys, under
 * `kinds` and under `what`, so a new kind needs words in both places.
 */
const KINDS: readonly ReportKind[] = ['problem', 'idea'];

/**
 * Shows the form until `replyTo` is set, then the thanks in its place. The hook holds what was
 * typed and does the sending; the sheet and its parts for picture, log and facts read that one
 * form and change it through the same `report` object.
 */
export function ReportSheet({ onClose, ...options }: ReportSheetProps): ReactNode {
  const { t } = useTranslation();
  const report = useReport(options);
  const { form, change, failure, replyTo } = report;
  // Ties each label to its field, with ids that no other part of the page shares.
  const [textId, emailId] = [useId(), useId()];
  const top = useRef<HTMLFormElement>(null);
  // Null means that nothing has been sent yet, so the test is against null and not for an empty
  // address. The hooks have to stay above this return, because React needs the same ones in every
  // render.
  if (replyTo !== null) {
    return (
      <Sheet title={t('teammate.w3.report.done')} onClose={onClose} testId="report">
        <p className="trp-done" role="status">
          <DrawnCheck size={20} isCircled /> {t('teammate.w3.report.doneLine', { email: replyTo })}
        </p>
        <Button look="primary" onClick={onClose} autoFocus>
          {t('common.close')}
        </Button>
      </Sheet>
    );
  }
  // The email field appears under the same condition by which the payload adds an email: no known
  // address. The log is offered for a problem and left out of the payload for an idea, so one
  // attached before switching the kind doesn't go along. The alert paragraph is drawn even when
  // empty, since screen readers announce text that changes in an alert already on the page.
  return (
    <Sheet
      title={t('teammate.w3.report.title')}
      lede={t('teammate.w3.report.lede')}
      onClose={onClose}
      testId="report"
    >
      <form
        ref={top}
        className="trp-form"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and leave the page.
          event.preventDefault();
          // Enter in a field submits as well as the button does, so a second submit while the
          // first is on its way has to be stopped here.
          if (report.isReady && !report.isSending) void report.send();
        }}
      >
        <Segments
          name={t('teammate.w3.report.kind')}
          options={KINDS.map((id) => ({ id, label: t(`teammate.w3.report.kinds.${id}`) }))}
          chosen={form.kind}
          onChoose={(kind) => change({ kind })}
        />
        <QuietField label={t(`teammate.w3.report.what.${form.kind}`)} htmlFor={textId}>
          <textarea
            id={textId}
            className={quietInputClass}
            rows={4}
            maxLength={5000}
            dir="auto"
            data-autofocus=""
            value={form.text}
            onChange={({ target }) => change({ text: target.value })}
          />
        </QuietField>
        {!options.knownEmail && (
          <QuietField label={t('teammate.w3.report.email')} htmlFor={emailId}>
            <input
              id={emailId}
              type="email"
              autoComplete="email"
              className={quietInputClass}
              value={form.email}
              onChange={({ target }) => change({ email: target.value })}
            />
          </QuietField>
        )}
        <PictureChoice report={report} />
        {form.kind === 'problem' && <LogChoice report={report} />}
        <FactList report={report} />
        <input
          ref={report.trap}
          className="trp-trap"
          name="website"
          tabIndex={-1}
          autoComplete="off"
          aria-hidden="true"
        />
        <p role="alert" className="ds-problem">
          {failure && t(`teammate.w3.report.err.${failure}`)}{' '}
          {failure && SUPPORT && <a href={`mailto:${SUPPORT}`}>{SUPPORT}</a>}
        </p>
        <Button
          type="submit"
          look="primary"
          disabled={!report.isReady}
          busy={report.isSending}
          testId="report-send"
        >
          {t('teammate.w3.report.send')}
        </Button>
      </form>
    </Sheet>
  );
}
