// Makes a page into a file of another program and answers the whole file. Whatever goes wrong is an answer with a message
// for the person; half a file never leaves.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { SHEET_CHART_ATTR } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { CAPTURE_SCRIPT } from '#shared/exports/capture-routines.ts';
import { pageName } from '#shared/exports/export-name.ts';
import {
  LEFT_OUT_HEADER,
  type LeftOut,
  RENDERED_FORMATS,
  type RenderedFormat,
} from '#shared/exports/export-route.ts';
import { type DesktopHost, NoWindow } from '../../platform/host.ts';
import { errorAnswer, type LocalApiAnswer } from '../local-api/answers.ts';
import type { ApiCall } from '../local-api/api-call.ts';
import { type AskApi, documentAddress, documentFiles } from '../local-api/document-files.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';
import { turns } from '../local-api/turns.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { ExportOptions } from './window/export-window.ts';
import type { AnswerFiles } from './window/page-files.ts';

export interface ExportRoutesOptions {
  store: LocalStore;
  openHiddenPage: DesktopHost['openHiddenPage'];
  /** The folder of the scripts that are run in pages. */
  staticRoot: string;
  /** Answers what the page asks for while it is drawn. */
  ask: AskApi;
  /** Answers what galleries and live data ask and show; null for anything else. Without it they stay as they are stored. */
  askForBlocks?: AnswerFiles;
  log?: (line: string) => void;
  /** How long a page may take. */
  mostMs?: number;
}

const MOST_TIME_MS = 120_000;
/** Two pages are drawn at once. */
const inTurn = turns(2);

/** A failure whose message is the person's to read. */
export class ExportRefusal extends Error {
  override name = 'ExportRefusal';
}

export async function answerExport(options: ExportRoutesOptions, call: ApiCall): Promise<LocalApiAnswer> {
  const { format, html, qrUrl } = call.json();
  const make = RENDERED_FORMATS.includes(format as RenderedFormat) && MAKERS[format as RenderedFormat];
  if (!make || typeof html !== 'string') return errorAnswer(400, 'There is nothing to export');
  const rel = options.store.relOf(call.query.get('filePath'));
  const lacks: LeftOut = { slides: 0, pictures: 0 };
  const { askForBlocks } = options;
  const files = documentFiles(rel, options.ask);
  try {
    const bytes = await inTurn(async () => {
      const layoutSource = await readFile(join(options.staticRoot, CAPTURE_SCRIPT), 'utf8');
      return make(documentAddress(options.store, rel), {
        html,
        layoutSource,
        line: options.log,
        openHiddenPage: options.openHiddenPage,
        answer: async (url, range) => (await askForBlocks?.(url)) ?? files(url, range),
        drawsBlocks: askForBlocks !== undefined,
        fallbackTitle: pageName(options.store.keyOf(rel)),
        qrUrl: typeof qrUrl === 'string' && /^https?:/.test(qrUrl) ? qrUrl : undefined,
        signal: AbortSignal.timeout(options.mostMs ?? MOST_TIME_MS),
        leftOut({ slides = 0, pictures = 0 }) {
          lacks.slides += slides;
          lacks.pictures += pictures;
        },
      });
    });
    return {
      status: 200,
      headers: {
        'Content-Type': mediaTypeOf(`file.${format}`),
        'Cache-Control': 'no-store',
        ...(lacks.slides + lacks.pictures > 0 && { [LEFT_OUT_HEADER]: JSON.stringify(lacks) }),
      },
      body: new Uint8Array(bytes),
    };
  } catch (error) {
    options.log?.(`[export] ${format} failed: ${error instanceof Error ? error.message : error}`);
    return refusalFor(error);
  }
}

const SHEET_CHARTS = new RegExp(`<figure\\b[^<>]*\\s${SHEET_CHART_ATTR}(?=[\\s=>])`, 'gi');

type Make = (url: string, options: ExportOptions) => Promise<Uint8Array>;

/** Each brings its library along when it is first needed. */
const MAKERS: Record<RenderedFormat, Make> = {
  async pdf(url, options) {
    const { exportLocalPdf } = await import('./pdf/export-pdf.ts');
    return exportLocalPdf(url, options.html, options);
  },
  async pptx(url, options) {
    const { exportLocalPptx } = await import('./pptx/export-pptx.ts');
    return exportLocalPptx(url, options);
  },
  async docx(url, options) {
    const { exportLocalDocx } = await import('./docx/export-docx.ts');
    return exportLocalDocx(url, options);
  },
  async xlsx(_url, { html, leftOut }) {
    const { sheetHtmlToXlsx } = await import('../sheets/export/to-xlsx.ts');
    // Its charts are drawings of the page's own.
    leftOut?.({ pictures: html.match(SHEET_CHARTS)?.length });
    return sheetHtmlToXlsx(html);
  },
  async csv(_url, { html }) {
    const { sheetHtmlToCsv } = await import('../sheets/export/to-csv.ts');
    return Buffer.from(sheetHtmlToCsv(html).csv);
  },
};

function refusalFor(error: unknown): LocalApiAnswer {
  if (error instanceof NoWindow)
    return errorAnswer(
      503,
      'This needs Chrome, Edge or Chromium on this computer. The other formats work without.',
    );
  const { name, message } = error instanceof Error ? error : new Error(String(error));
  if (name === 'TimeoutError')
    return errorAnswer(504, 'The page took too long. It may be very long, or hold a script that never ends.');
  if (name === 'ExportRefusal') return errorAnswer(422, message);
  if (message.startsWith('nothing to place'))
    return errorAnswer(422, 'This page is empty: there is nothing to put on slides.');
  if (message.startsWith('not a sheet')) return errorAnswer(422, 'This page holds no sheet.');
  return errorAnswer(500, 'This page could not be exported.');
}
