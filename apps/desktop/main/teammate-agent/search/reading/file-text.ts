// The words of a file, whoever wrote it. What isn't words (scans, pictures, sounds) can't be said to hold nothing private,
// so a file counts as whole only when nothing of that kind is in it.

import { extractorFor } from '#shared/asks/documents/literals/readiness.ts';
import { invoicePaths } from '#shared/asks/fields/extract/invoice-xml.ts';
import { fieldDefs } from '#shared/asks/fields/field-table.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { decodedText } from '../../../files/text-encoding.ts';
import { loadWorkbookLibrary, readWorkbook } from '../../../sheets/workbook-library.ts';
import { kindOfName } from '../walk-folder.ts';
import { openParts } from './archive-parts.ts';
import { markupText } from './markup-text.ts';
import { officeText } from './office-text.ts';

export interface FileText {
  text: string;
  /** Nothing is missing. */
  whole: boolean;
  /** Words that a reader of the file doesn't see at once: comments, scripts, hidden sheets. */
  hidden?: string;
  /** The same without the names and looks of a page's parts. Missing where there are none. */
  hiddenWords?: string;
  /** The text with its tables in rows, where it has none itself: cells stand apart by tabs or three spaces. */
  laidOut?: string;
  pages?: number;
  /** The fields of a form, by their names. */
  form?: Record<string, string>;
  /** The texts of an electronic invoice, by the path of their tags. */
  invoice?: Record<string, string[]>;
}

/** Null for a file without words. */
export async function fileText(name: string, bytes: Uint8Array): Promise<FileText | null> {
  const extension = extensionOf(name);
  if (/^(?:docx|pptx|odt|odp|docm|pptm)$/.test(extension)) return officeText(bytes);
  switch (extractorFor(extension)) {
    case 'pdf':
      return (await import('./pdf-text.ts')).pdfText(bytes);
    case 'sheet':
      return /^[ct]sv$/.test(extension) ? plainText(bytes) : sheetText(bytes);
    case 'mail': {
      const text = plainText(bytes);
      // What is attached is written in it as code.
      return text && { ...text, whole: false };
    }
    case 'text':
      if (extension === 'rtf') return rtfText(decodedText(bytes));
      if (extension === 'xml') return xmlText(decodedText(bytes));
      return /^(?:html?|svg)$/.test(extension) ? markupText(decodedText(bytes)) : plainText(bytes);
    case null:
      // "README", "Makefile", "notes.2024"
      return kindOfName(name) === 'file' && isTyped(bytes) ? plainText(bytes) : null;
    default:
      return null;
  }
}

const LOOKED_AT = 8192;

/** Whatever it is called, somebody has written it as text. */
function isTyped(bytes: Uint8Array): boolean {
  try {
    const start = new TextDecoder('utf-8', { fatal: true }).decode(bytes.subarray(0, LOOKED_AT), {
      stream: true,
    });
    return start !== '' && !/[\x00-\x08\x0e-\x1a\x1c-\x1f]/.test(start);
  } catch {
    return false;
  }
}

function plainText(bytes: Uint8Array): FileText | null {
  const isWide = (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
  if (!isWide && bytes.subarray(0, LOOKED_AT).includes(0)) return null;
  return { text: decodedText(bytes), whole: true };
}

/** Tags by which the values of electronic invoices are known. */
const INVOICE_TAGS = new Set(fieldDefs().flatMap(({ xmlTags = [] }) => xmlTags));

function xmlText(xml: string): FileText {
  const paths = invoicePaths(xml);
  const isInvoice = Object.keys(paths).some((path) => path.includes('/') && INVOICE_TAGS.has(path));
  // Its values stand side by side, without a space.
  return { ...markupText(xml.replaceAll('><', '>\n<')), ...(isInvoice && { invoice: paths }) };
}

const CELLS =
  /^(?:xl\/(?:workbook|styles|sharedStrings|metadata|calcChain|(?:worksheets\/sheet|tables\/table)\d+)|content|styles)\.xml$/;

/** The format of a day whose year has two digits. */
const SHORT_DAY = /^(?=[^y]*d)(?=[^y]*m)[dm/.\\ -]+yy$/i;

async function sheetText(bytes: Uint8Array): Promise<FileText> {
  const library = await loadWorkbookLibrary();
  const { SheetNames, Sheets, Workbook } = readWorkbook(library, bytes);
  for (const sheet of Object.values(Sheets)) {
    for (const cell of (sheet['!data'] ?? []).flat()) {
      // Of "04/03/14" nobody knows the day, the month and the century.
      if (cell?.t === 'n' && SHORT_DAY.test(String(cell.z)))
        cell.w = library.SSF.format('yyyy-mm-dd', cell.v, { date1904: Workbook?.WBProps?.date1904 });
    }
  }
  const lines = SheetNames.flatMap((name) => {
    const sheet = Sheets[name];
    return sheet ? [name, library.utils.sheet_to_csv(sheet, { FS: '\t', blankrows: false })] : [];
  });
  // In files of the older kind, nobody sees what lies beside the cells.
  const whole = bytes[0] === 0x50 && openParts(bytes, CELLS, false).isAll;
  return { text: lines.join('\n'), whole };
}

/** How Windows numbers the encodings that browsers know by name. */
const CODE_PAGES: Record<string, string> = {
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  874: 'windows-874',
};

function rtfText(rtf: string): FileText {
  const page = /\\ansicpg(\d+)/.exec(rtf)?.[1] ?? '1252';
  const letters = new TextDecoder(
    CODE_PAGES[page] ?? (/^125[0-8]$/.test(page) ? `windows-${page}` : 'windows-1252'),
  );
  const text = rtf
    // A picture is written as lines of digits.
    .replace(/\b[\da-f]{60,}\s*/gi, '')
    .replace(/\{\\(?:fonttbl|colortbl|stylesheet|info)\b(?:[^{}]|\{(?:[^{}]|\{[^{}]*\})*\})*\}/g, '')
    // Behind it stands what programs show that don't know it.
    .replace(/\\u(-?\d+) ?(?:\?|\\'[0-9a-f]{2})?/gi, (_, unit: string) =>
      String.fromCharCode(Number(unit) & 0xffff),
    )
    .replace(/(?:\\'[0-9a-f]{2})+/gi, (bytes) => letters.decode(Buffer.from(bytes.replace(/\\'/g, ''), 'hex')))
    .replace(/\\(?:par|line|row)\b ?/g, '\n')
    .replace(/\\(?:tab|cell)\b ?/g, '\t')
    .replace(/\{\\\*[^{}]*\}|\\[a-z]+-?\d* ?|[{}]/gi, '');
  return { text, whole: !/\\(?:pict|object)\b/.test(rtf) };
}
