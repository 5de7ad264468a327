// The request by which the shell has a page made into a file that needs its picture, or another program's library. The
// answer is the whole file, or an error whose `message` is shown.
import type { ExportFormat } from './export-format.ts';

/** Asked with `?filePath=`, the page's drive path. */
export const EXPORT_ROUTE = '/exports/page';

export const RENDERED_FORMATS = ['pdf', 'pptx', 'docx', 'xlsx', 'csv'] as const satisfies ExportFormat[];
export type RenderedFormat = (typeof RENDERED_FORMATS)[number];

export interface ExportRequest {
  format: RenderedFormat;
  /** The page as the person sees it, with what isn't saved yet. */
  html: string;
  /** Every page of the file gets a code that leads there. */
  qrUrl?: string;
}

/** In the answer's headers, when the file lacks something of the page. */
export const LEFT_OUT_HEADER = 'X-LX-Left-Out';

/** How many of each the file lacks. */
export interface LeftOut {
  slides: number;
  pictures: number;
  /** Sounds and films. */
  media?: number;
  /** Those whose answers reach nobody. */
  forms?: number;
}
