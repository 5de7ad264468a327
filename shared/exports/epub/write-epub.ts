// A document as a book: a chapter for each of its tabs, with a table of contents.

import { strToU8, zipSync } from 'fflate';
import { blankDocumentLang } from '../../page/format/blank-document.ts';
import { oneLine } from '../../text/one-line.ts';
import { type DocModel, type FetchedPictures, plainOf } from '../model/doc-model.ts';
import { endingOf } from '../odt/odt-markup.ts';
import { xmlEscape } from '../xml-escape.ts';
import { BOOK_CSS, chapterHtml } from './chapter.ts';

/**
 * Turns a document model and its fetched pictures into the bytes of one EPUB 3 archive, held
 * wholly in memory. Pictures get their paths in the book first, because the chapters are written
 * with that map. The finished pages then feed the table of contents, the manifest and the spine,
 * and the zip step stores everything under the same paths.
 */
const XML = '<?xml version="1.0" encoding="UTF-8"?>\n';

export function docToEpub(
  { title, lang, chapters }: DocModel,
  fetched: FetchedPictures,
  made = new Date(),
): Uint8Array {
  // Relative to the `book` folder, as the links in the pages are. The second picture, of type
  // image/jpeg, becomes `images/2.jpg`.
  const paths = new Map([...fetched].map(([src, { type }], at) => [src, `images/${at + 1}${endingOf(type)}`]));
  const isRightToLeft = blankDocumentLang(lang).dir === 'rtl';
  const direction = isRightToLeft ? ' dir="rtl"' : '';
  // `body` goes in as it is, so it must already be well-formed markup; only the name and the
  // language are escaped here.
  const page = (name: string, body: string) =>
    `${XML}<!DOCTYPE html>\n<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops" lang="${xmlEscape(lang)}" xml:lang="${xmlEscape(lang)}"${direction}>` +
    `<head><title>${xmlEscape(name) || 'Document'}</title><link rel="stylesheet" href="style.css"/></head><body>${body}</body></html>`;
  const pages = chapters.map((chapter, at) => {
    const { html, headings, hasMath } = chapterHtml(chapter.blocks, paths, isRightToLeft);
    return {
      name: chapter.title,
      headings,
      hasMath,
      path: `chapter-${at + 1}.xhtml`,
      html: page(chapter.title, html),
    };
  });

  // A chapter without headings gets no inner list, since an empty `ol` isn't allowed in the
  // navigation page.
  const contents = pages.map(({ name, path, headings }) => {
    const inner = headings.map(
      ({ id, inlines }) => `<li><a href="${path}#${id}">${xmlEscape(oneLine(plainOf(inlines)))}</a></li>`,
    );
    return `<li><a href="${path}">${xmlEscape(name) || 'Document'}</a>${inner.length ? `<ol>${inner.join('')}</ol>` : ''}</li>`;
  });
  const nav = page(
    title,
    `<nav epub:type="toc"><h1>${xmlEscape(title)}</h1><ol>${contents.join('')}</ol></nav>`,
  );

  // EPUB wants each page with MathML marked as such. The `c` numbers must match those in the spine
  // below, and both come from the order of `pages`.
  const manifest = [
    '<item id="nav" href="nav.xhtml" media-type="application/xhtml+xml" properties="nav"/>',
    '<item id="style" href="style.css" media-type="text/css"/>',
    ...pages.map(
      ({ path, hasMath }, at) =>
        `<item id="c${at + 1}" href="${path}" media-type="application/xhtml+xml"${hasMath ? ' properties="mathml"' : ''}/>`,
    ),
    ...[...paths].map(
      ([src, path], at) =>
        `<item id="p${at + 1}" href="${path}" media-type="${fetched.get(src)!.type || 'image/png'}"/>`,
    ),
  ];
  // The identifier is new at each call, so two exports of one document count as different books.
  // The format wants the time without fractions of a second: 10:20:30.123Z is cut to 10:20:30 and
  // gets its Z back.
  const book =
    `${XML}<package xmlns="http://www.idpf.org/2007/opf" version="3.0" unique-identifier="id"><metadata xmlns:dc="http://purl.org/dc/elements/1.1/">` +
    `<dc:identifier id="id">urn:uuid:${crypto.randomUUID()}</dc:identifier><dc:title>${xmlEscape(title) || 'Document'}</dc:title>` +
    `<dc:language>${xmlEscape(lang)}</dc:language><meta property="dcterms:modified">${made.toISOString().slice(0, 19)}Z</meta></metadata>` +
    `<manifest>${manifest.join('')}</manifest><spine${direction ? ' page-progression-direction="rtl"' : ''}>${pages.map((_, at) => `<itemref idref="c${at + 1}"/>`).join('')}</spine></package>`;
  const container = `${XML}<container xmlns="urn:oasis:names:tc:opendocument:xmlns:container" version="1.0"><rootfiles><rootfile full-path="book/book.opf" media-type="application/oebps-package+xml"/></rootfiles></container>`;
  // Readers know the format by its first entry, which must be `mimetype`, stored without
  // compression; so it stays at the top, with level 0.
  return zipSync({
    mimetype: [strToU8('application/epub+zip'), { level: 0 }],
    'META-INF/container.xml': strToU8(container),
    'book/book.opf': strToU8(book),
    'book/nav.xhtml': strToU8(nav),
    'book/style.css': strToU8(BOOK_CSS),
    ...Object.fromEntries(pages.map(({ path, html }) => [`book/${path}`, strToU8(html)])),
    ...Object.fromEntries([...paths].map(([src, path]) => [`book/${path}`, fetched.get(src)!.bytes])),
  });
}
