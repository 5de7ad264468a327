// Other people's documents become pages beside them: Word files by the service, or what stands in its place on this computer,
// PDF files and presentations in this window. The file itself stays as it is.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { fetchFileBytes } from '../../core/service/file-bytes.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { blankDocHtml, type PageLocale } from '../blank-create/blank-pages.ts';
import { type ConversionPhase, convertDocxToDocPage, DocConvertError } from './convert-docx.ts';
import { fillDocWithBlocks } from './fill-document.ts';
import { readPdfLines } from './pdf-lines.ts';
import { structurePdf } from './pdf-structure.ts';

const log = createLogger('convert');

/** Answers the new page's path. Null when there is none; the person has been told, unless the file is of another kind. */
export async function convertFileOnDevice(
  path: string,
  words: PageLocale,
  onPhase?: (now: ConversionPhase) => void,
): Promise<string | null> {
  const name = leafOf(path);
  // Without a dot lastIndexOf gives -1, so the slice starts at 0 and the whole name is compared.
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  const startedAt = Date.now();
  try {
    if (extension === 'docx') {
      const made = await convertDocxToDocPage(path, onPhase);
      log.info('[private-convert] word', { ms: Date.now() - startedAt });
      return made;
    }
    // The await keeps a rejection within this try; a bare return of the promise would pass the
    // catch by, and nobody would be told.
    if (extension === 'pptx') return await convertSlides(path, words);
    // A file of another kind ends in null with neither a toast nor an error.
    return extension === 'pdf' ? await convertPdf(path, words, startedAt) : null;
  } catch (error) {
    log.warn('[private-convert] failed', extension, String((error as Error).message).slice(0, 120));
    // Only a DocConvertError carries words meant for the person. Its message can be empty, as
    // after a refused start, and then the general sentence is shown; every other error's message
    // goes to the log alone.
    const own = error instanceof DocConvertError ? error.message : '';
    showToast(own || words.t('filesViewer.docConvertFailed'), { kind: 'error', code: 'convert_failed' });
    return null;
  }
}

async function convertSlides(path: string, { t, locale }: PageLocale): Promise<string> {
  // Both modules are loaded only once a presentation is converted.
  const [{ pptxToDeckHtml }, { inItsLanguage }] = await Promise.all([
    import('../../chat/to-pages/deck-page.ts'),
    import('../../chat/to-pages/page-frames.ts'),
  ]);
  const stem = stemOf(path);
  const file = new Blob([await fetchFileBytes(path)]);
  // The callback turns this to false while the slides are read, so it holds its final value only
  // after the await.
  let isWhole = true;
  const content = await pptxToDeckHtml(file, stem, () => {
    isWhole = false;
  });
  const made = await makeBeside(path, stem, inItsLanguage(content, locale));
  // Told after the page has been made: if making it fails, the person sees the error alone.
  if (!isWhole) showToast(t('filesViewer.slidesCut'), { kind: 'warning' });
  return made;
}

async function convertPdf(path: string, words: PageLocale, startedAt: number): Promise<string | null> {
  const { t } = words;
  // Stays undefined unless the reader calls back; the two numbers then fill the sentence shown at
  // the end.
  let cut: { read: number; pages: number } | undefined;
  const lines = await readPdfLines(await fetchFileBytes(path), (read, pages) => {
    cut = { read, pages };
  });
  const { title, blocks } = structurePdf(lines);
  // No blocks means nothing to put on a page. This comes before any file is made, and the null
  // tells the caller that there is no page, while the toast is information and not an error.
  if (blocks.length === 0) {
    log.info('[private-convert] pdf has no text layer', { lines: lines.length });
    showToast(t('filesViewer.pdfNoText'), { kind: 'info' });
    return null;
  }
  const stem = stemOf(path);
  // The title found in the text becomes the heading, but the file is still named after the PDF, so
  // "scan7.pdf" with the title "Lease" gives "scan7.html" headed "Lease".
  const name = title || stem;
  const content = fillDocWithBlocks(blankDocHtml(name, words, { cover: null }), blocks, name);
  // Null means that the blank page had no h1 to fill. The throw ends in the catch of
  // convertFileOnDevice, before anything is written.
  if (!content) throw new Error('blank document without a title');
  const made = await makeBeside(path, stem, content);
  log.info('[private-convert] pdf', {
    lines: lines.length,
    blocks: blocks.length,
    title: title !== '',
    ms: Date.now() - startedAt,
  });
  if (cut) showToast(t('filesViewer.pdfCut', cut), { kind: 'warning' });
  return made;
}

function stemOf(path: string): string {
  // Only the last ending goes: "plan.v2.pdf" gives "plan.v2". A name such as ".pdf" would leave
  // nothing, hence the fallback.
  return leafOf(path).replace(/\.[^.]*$/, '') || 'Document';
}

/** Made with what it holds: no empty page stays behind. */
async function makeBeside(path: string, stem: string, content: string): Promise<string> {
  const made = await createNamedFile(parentOf(path), `${stem}.html`, { uniqueStyle: 'paren', content });
  // A refusal comes back as a result, so it is thrown here to reach the same catch as other
  // failures.
  if (!made.success || !made.path) throw new Error(made.error ?? 'file create failed');
  return made.path;
}
