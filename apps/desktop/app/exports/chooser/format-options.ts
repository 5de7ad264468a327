// The formats that each kind of page can leave in, the best first, and what they are called.
import type { ExportFormat } from '#shared/exports/export-format.ts';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface ExportOption {
  id: ExportFormat;
  label: string;
  /** What the format is good for. */
  hint: string;
  testid: string;
}

export interface OfferedFormats {
  options: ExportOption[];
  /** Those from here on are shown small, as "More formats". */
  compactFrom: number;
}

/**
 * Within a row the order matters: the large formats come before the compact ones, and the very
 * first is what createChooser selects when the caller has chosen none. For a sheet that is xlsx.
 */
const OFFERED: Record<PageKind, [large: ExportFormat[], compact: ExportFormat[]]> = {
  doc: [
    ['pdf', 'docx'],
    ['odt', 'rtf', 'epub', 'md', 'txt', 'html', 'pptx'],
  ],
  slides: [['pptx', 'pdf'], ['docx']],
  sheet: [['xlsx', 'csv', 'pdf'], []],
  page: [
    ['pdf', 'pptx', 'docx'],
    ['html', 'md', 'txt'],
  ],
};

export function offeredFormats(kind: PageKind, t: Translate): OfferedFormats {
  const [large, compact] = OFFERED[kind];
  const options = [...large, ...compact].map((id) => ({
    id,
    label: t(exportLabelKey(id)),
    hint: t(hintKey(id, kind)),
    testid: `export-${id}`,
  }));
  // The large formats lead the joined list, so their count is the index of the first small one:
  // for a doc it is 2, where odt stands. A sheet has no compact ones, so its 3 equals the list's
  // length and nothing is shown small.
  return { options, compactFrom: large.length };
}

/**
 * The full Record makes the compiler ask for a key whenever ExportFormat gains a member.
 */
const LABEL_KEYS: Record<ExportFormat, string> = {
  pdf: 'toolbar.exportPdf',
  pptx: 'toolbar.exportPptx',
  docx: 'toolbar.exportDocx',
  xlsx: 'toolbar.exportXlsx',
  csv: 'toolbar.exportCsv',
  md: 'toolbar.exportMd',
  txt: 'toolbar.exportTxt',
  html: 'toolbar.exportHtml',
  odt: 'toolbar.exportOdt',
  rtf: 'toolbar.exportRtf',
  epub: 'toolbar.exportEpub',
};

/** A format that it doesn't know is called PDF. */
export function exportLabelKey(format: ExportFormat): string {
  // Looks only at the table's own keys, so a value like "constructor" arriving at runtime gets the
  // PDF label and not something inherited from Object.
  return Object.hasOwn(LABEL_KEYS, format) ? LABEL_KEYS[format] : LABEL_KEYS.pdf;
}

const PROGRESS_KEYS: Partial<Record<ExportFormat, string>> = {
  pptx: 'export.progress.pptx',
  docx: 'export.progress.docx',
  xlsx: 'export.progress.xlsx',
  csv: 'export.progress.csv',
};
/**
 * These share one progress text, and progressKey looks here before it looks in PROGRESS_KEYS.
 */
const WRITTEN: readonly ExportFormat[] = ['md', 'txt', 'html', 'odt', 'rtf', 'epub'];

/**
 * Goes from the shared text to a format's own and then to PDF's: md gives export.progress.text,
 * xlsx its own key, and pdf, which is in neither table, the last one.
 */
export function progressKey(format: ExportFormat): string {
  if (WRITTEN.includes(format)) return 'export.progress.text';
  return (Object.hasOwn(PROGRESS_KEYS, format) && PROGRESS_KEYS[format]) || 'export.progress.pdf';
}

const HINT_KEYS: Record<ExportFormat, string> = {
  pdf: 'export.hint.pdf',
  pptx: 'export.hint.pptx',
  docx: 'export.hint.docx',
  xlsx: 'export.hint.xlsx',
  csv: 'export.hint.csv',
  md: 'export.hint.md',
  txt: 'export.hint.txt',
  html: 'export.hint.html',
  odt: 'export.hint.odtWords',
  rtf: 'export.hint.rtfWords',
  epub: 'export.hint.epub',
};

/**
 * Only the PDF hint depends on the kind of page; elsewhere the kind is ignored.
 */
function hintKey(format: ExportFormat, kind: PageKind): string {
  return format === 'pdf' && kind === 'slides' ? 'export.hint.pdfSlides' : HINT_KEYS[format];
}
