// The terms of a programme as a PDF. Each version is printed once, when somebody first asks for it.
import { mdToHtml } from '#shared/responses/report-markdown.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { reportPdf } from '../../../desktop/main/data/reports/report-pdf.ts';
import { NoWindow } from '../../../desktop/platform/host.ts';
import type { HiddenPages } from '../../../desktop/platform/windows/hidden-pages.ts';
import { refusal } from '../../serving/refusal.ts';
import type { Terms } from '../terms.ts';

/**
 * The printer keeps its PDFs in memory, by the identity of the terms object. Callers must
 * therefore pass the same object each time: an equal copy would be printed again.
 */
export function termsPrinter(hiddenPages: HiddenPages): (terms: Terms, title: string) => Promise<Response> {
  // The promise is kept and not the bytes, so that requests arriving during a printing wait for
  // that one and don't start another.
  const printed = new Map<Terms, Promise<Uint8Array>>();
  return async (terms, title) => {
    if (!printed.has(terms))
      printed.set(
        terms,
        reportPdf((wanted) => hiddenPages.open(wanted), pageOf(terms, title)),
      );
    try {
      const bytes = await printed.get(terms)!;
      // Encoded for the filename* form of the header: a space becomes %20 and a comma %2C.
      const name = encodeURIComponent(`${title}, version ${terms.version}.pdf`);
      // The bytes are copied, so each response has its own and the kept ones stay as they are.
      return new Response(new Uint8Array(bytes), {
        headers: {
          'Content-Type': 'application/pdf',
          'Content-Disposition': `inline; filename*=UTF-8''${name}`,
          'X-Content-Type-Options': 'nosniff',
        },
      });
    } catch (error) {
      // A failed printing must not stay in the map, or each later request would get the same error
      // again.
      printed.delete(terms);
      if (!(error instanceof NoWindow)) throw error;
      return refusal(503, 'The terms can’t be printed at the moment. Try again later.');
    }
  };
}

function pageOf({ version, effectiveDate, text }: Terms, title: string): string {
  // A plain date such as 2026-03-01 is read as midnight in UTC. In a time zone west of that it
  // would be printed as 28 February.
  const day = new Date(effectiveDate).toLocaleDateString('en-GB', { dateStyle: 'long', timeZone: 'UTC' });
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${CSS}</style></head>
<body><main>${mdToHtml(text)}</main><footer>Version ${version}, from ${day}</footer></body></html>`;
}

const CSS = `
@page{size:A4;margin:18mm}
body{margin:0;font:11pt/1.5 "Inter","Helvetica Neue",Arial,"Liberation Sans",sans-serif;color:#1b1d21}
h1{margin:0 0 5mm;font-size:21pt;line-height:1.2}
h2{margin:6mm 0 1.5mm;font-size:13pt;break-after:avoid}
p,ul{margin:0 0 3mm}
ul{padding-left:5mm}
a{color:#095a55}
footer{margin-top:8mm;padding-top:3mm;border-top:.2mm solid #d9dce1;color:#5f6570;font-size:9pt}`;
