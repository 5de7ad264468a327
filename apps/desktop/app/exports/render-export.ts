// Makes a page into a file of another program. What only needs the page's words is written right here; what needs its
// picture, or another program's library, is asked of the program behind the window.
import { isUntitledName } from '#shared/documents/naming.ts';
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { exportName, pageName } from '#shared/exports/export-name.ts';
import {
  EXPORT_ROUTE,
  type ExportRequest,
  LEFT_OUT_HEADER,
  type LeftOut,
  RENDERED_FORMATS,
  type RenderedFormat,
} from '#shared/exports/export-route.ts';
import { withoutPendingBlocks } from '#shared/page/making/pending-block.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { isLocalContext } from '../core/host/host.ts';
import { apiUrl } from '../core/service/api-address.ts';
import { credentialHeaders } from '../core/service/api-client.ts';
import { translateStandalone as t } from '../core/words/translate.ts';
import type { PageToWrite, WrittenFile } from './text/written-file.ts';

export interface PageExportRequest {
  html: string;
  fileName: string;
  workspaceId?: string;
  /** The page's drive path. */
  filePath: string;
  format: ExportFormat;
  /** Every page of the file gets a code that leads there. */
  qrUrl?: string;
}

export interface PageExportFile {
  blob: Blob;
  fileName: string;
  /** It was made from the workspace on this computer. */
  local: boolean;
  /** What the file lacks of the page. */
  leftOut: LeftOut;
}

type TextFormat = Exclude<ExportFormat, RenderedFormat>;

const TEXT_TYPES: Record<TextFormat, string> = {
  md: 'text/markdown;charset=utf-8',
  txt: 'text/plain;charset=utf-8',
  html: 'text/html;charset=utf-8',
  odt: 'application/vnd.oasis.opendocument.text',
  rtf: 'application/rtf',
  epub: 'application/epub+zip',
};

/** Fails with an error whose message the person may read. */
export async function renderPageExport(request: PageExportRequest): Promise<PageExportFile> {
  const { format, filePath } = request;
  const html = withoutPendingBlocks(titledAsNamed(request.html, pageName(filePath)));
  const named = { ...request, html };
  const about = { fileName: exportName(filePath, format), local: isLocalContext() };
  if (isRendered(format)) return { ...about, ...(await ask({ ...named, format })) };
  const { bytes, lostPictures, lostMedia, unsentForms } = await write(format, named);
  return {
    ...about,
    blob: new Blob([bytes], { type: TEXT_TYPES[format] }),
    leftOut: { slides: 0, pictures: lostPictures, media: lostMedia, forms: unsentForms },
  };
}

/** Readers know the file by the page's title. One that nobody has given is the page's name. */
export function titledAsNamed(html: string, name: string): string {
  const labels = [t('untitled.document'), t('untitled.deck'), t('untitled.sheet')];
  return html.replace(/(<title\b[^>]*>)([^<]*)(?=<\/title)/i, (whole, tag: string, title: string) =>
    isUntitledName(title, labels) ? tag + escapeHtml(name) : whole,
  );
}

function isRendered(format: ExportFormat): format is RenderedFormat {
  return (RENDERED_FORMATS as readonly ExportFormat[]).includes(format);
}

async function write(format: TextFormat, { html, filePath }: PageExportRequest): Promise<WrittenFile> {
  const writers = await import('./text/written-file.ts');
  const page: PageToWrite = {
    html,
    filePath,
    title: exportName(filePath, format).slice(0, -format.length - 1),
  };
  const byFormat: Record<TextFormat, (page: PageToWrite) => Promise<WrittenFile>> = {
    md: writers.writeMarkdownFile,
    txt: writers.writeTextFile,
    html: writers.writeWebPageFile,
    odt: writers.writeOdtFile,
    rtf: writers.writeRtfFile,
    epub: writers.writeEpubFile,
  };
  return byFormat[format](page);
}

async function ask(
  request: PageExportRequest & { format: RenderedFormat },
): Promise<Pick<PageExportFile, 'blob' | 'leftOut'>> {
  const { format, html, qrUrl, filePath } = request;
  const body: ExportRequest = { format, html, ...(qrUrl && { qrUrl }) };
  const answer = await fetch(apiUrl(`${EXPORT_ROUTE}?filePath=${encodeURIComponent(filePath)}`), {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: new Blob([JSON.stringify(body)]),
  }).catch(() => {
    throw new Error(t('export.unreachable'));
  });
  if (!answer.ok) {
    const { message } = await answer.json().catch(() => ({}));
    throw new Error(typeof message === 'string' ? message : '');
  }
  return { blob: await answer.blob(), leftOut: leftOutOf(answer.headers.get(LEFT_OUT_HEADER)) };
}

function leftOutOf(header: string | null): LeftOut {
  const { slides, pictures } = JSON.parse(header ?? '{}') as Partial<LeftOut>;
  return { slides: Number(slides) || 0, pictures: Number(pictures) || 0 };
}
