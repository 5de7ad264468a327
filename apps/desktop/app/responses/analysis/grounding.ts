// A finished analysis as the ground that new pages are built on.
import type { AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { withoutFindings } from '#shared/responses/report-markdown.ts';

/** Empty when there is nothing to build on. */
export function analysisGroundingSection({ markdown, files }: Pick<AnalysisRun, 'markdown' | 'files'>): string {
  const reports = Array.isArray(files) ? files : [];
  const whole = typeof markdown === 'string' ? withoutFindings(markdown).trim() : '';
  const body =
    whole ||
    reports
      .map((file) => withoutFindings(file.markdown).trim())
      .filter(Boolean)
      .join('\n\n---\n\n');
  if (!body) return '';
  const head =
    reports.length > 1
      ? `## Teacher's AI analysis — ${reports.length} PER-PERSON reports (one per heading below)\n` +
        'Each top-level heading is a different person. Treat them as separate people, not one blended summary.\n\n'
      : "## Teacher's AI analysis of the responses\n";
  return head + body;
}
