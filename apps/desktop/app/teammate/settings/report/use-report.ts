// What somebody has put together for a report, until it is sent.
import { useEffect, useRef, useState } from 'react';
import type { ReportSurface } from '#shared/service/support.ts';
import { REPORT_SIZES } from '#shared/service/support.ts';
import { EMAIL_SHAPE } from '../../../accounts/frame/email-shape.ts';
import { keepUnsentText, unsentText, useUnsentText } from '../../../core/form/unsent-text.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { getConsoleCapture } from '../../../core/log/console-capture.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { ReportFacts } from '../../model/stores/report-facts.ts';
import { reportFacts } from './report-facts.ts';
import { type ReportFailure, type ReportForm, reportPayload, sendFailure } from './report-payload.ts';
import { reportPicture } from './report-picture.ts';

/**
 * How long the single attempt in `send` may take before it counts as failed.
 */
const REPORT_SEND_WAIT_MS = 20_000;
const PICTURES = ['image/png', 'image/jpeg'];
/** What was written waits for the next time under this name, until it is sent. */
const FIELD = 'report';
const log = createLogger('TiravelReport');

export interface ReportOptions {
  from: string | null;
  surface: ReportSurface;
  knownEmail: string | null;
}

/**
 * The words live in the unsent text under `FIELD` and outlast the sheet; everything else is state
 * of this hook and starts afresh when it mounts. `from` is read into the form at that first render
 * only, so a later value doesn't change it.
 */
export function useReport({ from, surface, knownEmail }: ReportOptions) {
  const { t } = useTranslation();
  const [text, setText] = useUnsentText(FIELD);
  const [choices, setChoices] = useState<Omit<ReportForm, 'text'>>({
    kind: 'problem',
    from,
    email: '',
    removed: [],
    log: null,
    screenshot: null,
  });
  const [facts, setFacts] = useState<ReportFacts>({});
  const [failure, setFailure] = useState<ReportFailure | null>(null);
  const [isSending, setSending] = useState(false);
  const [replyTo, setReplyTo] = useState<string | null>(null);
  const trap = useRef<HTMLInputElement>(null);
  // The facts are read once, on mount, and a late answer is dropped after unmounting. A report
  // sent before they arrive goes with the empty facts.
  useEffect(() => {
    let isShown = true;
    void reportFacts().then((read) => isShown && setFacts(read));
    return () => {
      isShown = false;
    };
  }, []);
  const isShown = useIsShown();
  const form: ReportForm = { ...choices, text };
  // Renewed on every render. `send` keeps the form of the render it was called from, and needs
  // this to see what was changed while it waited.
  const latest = useRef(form);
  latest.current = form;
  // Text goes to its own store and the rest is merged into the latest choices. Only an undefined
  // text is passed over: an empty one clears the field.
  const change = ({ text: words, ...news }: Partial<ReportForm>): void => {
    if (words !== undefined) setText(words);
    setChoices((now) => ({ ...now, ...news }));
  };
  const hasAddress = knownEmail !== null || EMAIL_SHAPE.test(form.email.trim());

  return {
    form,
    change,
    facts,
    failure,
    isSending,
    /** Where the answer will go; null before it was sent. */
    replyTo,
    trap,
    isReady: hasAddress && (form.text.trim() !== '' || form.screenshot !== null),

    // The log is read at the moment it is switched on and cut to the allowed length. Lines written
    // later are not in it.
    attachLog: (isOn: boolean): void =>
      change({ log: isOn ? getConsoleCapture().slice(0, REPORT_SIZES.logChars) : null }),

    /** The earlier picture stays when this one can't be used. */
    async pick(file: File): Promise<void> {
      setFailure(null);
      // The declared type is checked before anything is read. A picture that yields nothing or
      // throws below ends in the same failure, and `change` is not reached, so the earlier one
      // stays.
      if (!PICTURES.includes(file.type)) return setFailure('shot');
      try {
        const screenshot = await reportPicture(file);
        if (screenshot) change({ screenshot });
        else setFailure('shot');
      } catch (error) {
        log.warn('[tiravel-report] picture not read', { name: nameOf(error) });
        setFailure('shot');
      }
    },

    /** False when there is none: a file can be picked in its place. */
    async capture(take: () => Promise<string | null>): Promise<boolean> {
      setFailure(null);
      try {
        const screenshot = await take();
        // Null leaves the picture in the form as it was and makes the answer false, without
        // setting a failure.
        if (screenshot) change({ screenshot });
        return screenshot !== null;
      } catch (error) {
        log.warn('[tiravel-report] capture failed', { name: nameOf(error) });
        return false;
      }
    },

    async send(): Promise<void> {
      setSending(true);
      setFailure(null);
      const honeypot = trap.current?.value ?? '';
      // Made from this render's `form`, so `text` and `form.screenshot` below still mean what was
      // sent, whatever has been typed since.
      const body = reportPayload(form, { surface, facts, knownEmail, honeypot });
      const once = { noRetry: true, silent: true, timeoutMs: REPORT_SEND_WAIT_MS };
      try {
        const { replyTo: address } = await ask('POST /teammate/reports', {}, { body, ...once });
        // `text` is what was sent, `words` what stands there now. After “Crash” was sent, “Crash
        // on save” leaves “on save”, while “A crash on save” no longer begins with it and stays
        // whole.
        const { text: words, screenshot } = latest.current;
        // Whoever has gone on writing, or has taken another picture, goes on with that.
        const more = words.startsWith(text) ? words.slice(text.length).trimStart() : words;
        // An emptied field or a removed picture is nothing more to send; a different picture is,
        // even without words.
        const isMore = more !== '' || (screenshot !== null && screenshot !== form.screenshot);
        setText(more);
        if (!isMore) setReplyTo(address);
        else {
          // The picture that has just gone must not go again with the next report; one taken
          // meanwhile stays. `replyTo` remains null here, so the toast names the address instead.
          if (screenshot === form.screenshot) change({ screenshot: null });
          showToast(t('teammate.w3.report.doneLine', { email: address }), { kind: 'success' });
        }
        // The sheet may have closed meanwhile.
        if (unsentText(FIELD) === text) keepUnsentText(FIELD, '');
      } catch (error) {
        const why = sendFailure(error);
        log.warn('[tiravel-report] not sent', { why });
        setFailure(why);
        // The failure set above is seen only in the form, so the toast says it when the form isn't
        // shown.
        if (!isShown()) showToast(t(`teammate.w3.report.err.${why}`), { kind: 'error' });
      }
      // Reached after success and failure alike, since the catch throws nothing on.
      setSending(false);
    },
  };
}

/**
 * The log gets the error's name and not its message; a thrown value that is no Error is just
 * “error”.
 */
const nameOf = (error: unknown): string => (error instanceof Error ? error.name : 'error');
