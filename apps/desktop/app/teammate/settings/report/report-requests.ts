// The way from anywhere on the page to its one sheet for reports.
import type { ReportSurface } from '#shared/service/support.ts';

export interface ReportRequest {
  /** Which screen leads there. */
  from?: string;
  surface?: ReportSurface;
}

const hearers = new Set<(request: ReportRequest) => void>();

export function openReport(request: ReportRequest = {}): void {
  for (const hear of [...hearers]) hear(request);
}

export function listenForReports(hear: (request: ReportRequest) => void): () => void {
  hearers.add(hear);
  return () => void hearers.delete(hear);
}
