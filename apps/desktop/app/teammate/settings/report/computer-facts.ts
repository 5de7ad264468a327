// What the computer's own program adds to a report.
import type { ReportFacts } from '../../model/stores/report-facts.ts';
import { sanitizeReportFacts } from '../../model/stores/report-facts.ts';

/** Null where there is no such program. */
export async function computerFacts(): Promise<ReportFacts | null> {
  const facts = await window.teammateW3?.invoke('w3:report:facts');
  return facts ? sanitizeReportFacts(facts) : null;
}

/** A picture of its window, as a data address. */
export async function computerPicture(): Promise<string | null> {
  const { dataUrl } = Object(await window.teammateW3?.invoke('w3:report:picture')) as { dataUrl?: unknown };
  return typeof dataUrl === 'string' ? dataUrl : null;
}
