// What is sent of a report, and what a failure to send it means.
import type { ReportSurface, TeammateReport } from '#shared/service/support.ts';
import type { ReportFacts } from '../../model/stores/report-facts.ts';

export type ReportKind = 'problem' | 'idea';

export interface ReportForm {
  kind: ReportKind;
  text: string;
  /** Which screen led here. */
  from: string | null;
  /** Where the answer goes, typed by somebody whose address nobody knows. */
  email: string;
  /** Facts that the person has taken out. */
  removed: readonly (keyof ReportFacts)[];
  log: string | null;
  /** As a data address. */
  screenshot: string | null;
}

export interface SentWith {
  surface: ReportSurface;
  facts: ReportFacts;
  /** The account's own address. */
  knownEmail: string | null;
  /** People don't see its field. */
  honeypot: string;
}

export function reportPayload(
  form: ReportForm,
  { surface, facts, knownEmail, honeypot }: SentWith,
): TeammateReport {
  const text = form.text.trim();
  return {
    surface,
    kind: form.kind,
    ...(text && { text }),
    ...(form.from && { from: form.from }),
    ...(!knownEmail && { email: form.email.trim() }),
    facts: factsLeft(facts, form.removed),
    ...(form.log && form.kind === 'problem' && { log: form.log }),
    ...(form.screenshot && { screenshot: form.screenshot }),
    ...(honeypot && { website: honeypot }),
  };
}

export function factsLeft(facts: ReportFacts, removed: ReportForm['removed']): ReportFacts {
  const kept = Object.entries(facts).filter(([key]) => !removed.includes(key as keyof ReportFacts));
  return Object.fromEntries(kept);
}

/** "shot": the picture can't be used; "email": there is no address for the answer. */
export type ReportFailure = 'shot' | 'busy' | 'email' | 'failed' | 'offline';

export function sendFailure(error: unknown): ReportFailure {
  const { status, data, code: own } = Object(error) as { status?: unknown; data?: unknown; code?: unknown };
  const code = (Object(data) as { error?: unknown }).error ?? own;
  if (status === 429 || code === 'RateLimited') return 'busy';
  if (code === 'EmailNeeded') return 'email';
  if (code === 'InvalidScreenshot' || code === 'ScreenshotTooLarge' || status === 413) return 'shot';
  return typeof status === 'number' && status >= 400 && status !== 408 ? 'failed' : 'offline';
}
