// The query of a request for answers: what the request asks for itself, and what the person has narrowed them to.
import { computePresetRange } from '../filters/date-presets.ts';
import type { RequestParameters, ResponsesFilters } from './reading.ts';

/** The end of a period that isn't over is taken anew for each request. */
export function readQuery(
  { formId, dates, query }: Omit<ResponsesFilters, 'includeTest'>,
  own: RequestParameters = {},
): string {
  const { from, to } = computePresetRange(dates);
  const conditions = query.conditions.map(({ field, op, value }) => ({ field, op, value }));
  const filter = conditions.length ? JSON.stringify({ logic: query.logic, conditions }) : undefined;
  return Object.entries({ datasetId: formId ?? undefined, ...own, from, to, filter })
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join('&');
}
