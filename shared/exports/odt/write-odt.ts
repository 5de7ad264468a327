// A document as an OpenDocument text file.
import { strToU8, zipSync } from 'fflate';
import { blankDocumentLang } from '../../page/format/blank-document.ts';
import type { DocBlock, DocModel, FetchedPictures } from '../model/doc-model.ts';
import { xmlEscape } from '../xml-escape.ts';
import { odtWriter } from './odt-markup.ts';
import { forAllScripts, ODT_FONTS, odtListStyles, odtObjectStyles, odtStyles } from './odt-styles.ts';

/**
 * Written twice into the package: as the `mimetype` entry and as the type of the manifest's root
 * entry `/`. The two have to agree.
 */
const TYPE = 'application/vnd.oasis.opendocument.text';
const XML = '<?xml version="1.0" encoding="UTF-8"?>\n';
/**
 * Maps each prefix to the middle of its URN: `fo` becomes
 * `urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0`. The result starts with a space,
 * so it can follow a tag's name directly.
 */
const NAMESPACES = Object.entries({
  office: 'office',
  text: 'text',
  table: 'table',
  draw: 'drawing',
  style: 'style',
  fo: 'xsl-fo-compatible',
  svg: 'svg-compatible',
  meta: 'meta',
  config: 'config',
})
  .map(([prefix, name]) => ` xmlns:${prefix}="urn:oasis:names:tc:opendocument:xmlns:${name}:1.0"`)
  .concat(' xmlns:xlink="http://www.w3.org/1999/xlink"', ' xmlns:dc="http://purl.org/dc/elements/1.1/"')
  .join('');

/** Each chapter but the first begins a page. */
export function docToOdt({ title, lang, chapters, paper }: DocModel, pictures: FetchedPictures): Uint8Array {
  const isRightToLeft = blankDocumentLang(lang).dir === 'rtl';
  // Collects pictures, formulas and text styles while its `block` is called, so all blocks have to
  // be written before any of these is read.
  const writer = odtWriter(pictures, paper, isRightToLeft);
  let body = '';
  for (const [chapter, { blocks }] of chapters.entries()) {
    // A page break still owed to the next block. Several page blocks in a row owe just one, and
    // one at the end of a chapter merges with the break of the next chapter.
    let begins = chapter > 0;
    for (const block of blocks) {
      if (block.kind === 'page') {
        begins = true;
        continue;
      }
      const breaks = begins && takesBreak(block);
      // A quote after a page block can't carry the break itself, so an empty `PageBegin` paragraph
      // goes before it. A heading gets the break through its own style instead.
      if (begins && !breaks) body += '<text:p text:style-name="PageBegin"/>';
      body += writer.block(block, breaks);
      begins = false;
    }
  }
  // Automatic styles stand before the body in the file but are known only after it is written,
  // which is why `body` is finished first.
  const content =
    `${XML}<office:document-content${NAMESPACES} office:version="1.3">` +
    `${ODT_FONTS}<office:automatic-styles>${odtObjectStyles(isRightToLeft)}${forAllScripts(writer.textStyles())}${odtListStyles()}</office:automatic-styles>` +
    `<office:body><office:text>${body}</office:text></office:body></office:document-content>`;
  const meta =
    `${XML}<office:document-meta${NAMESPACES} office:version="1.3"><office:meta>` +
    `<dc:title>${xmlEscape(title)}</dc:title><dc:language>${xmlEscape(lang)}</dc:language></office:meta></office:document-meta>`;
  const styles = `${XML}<office:document-styles${NAMESPACES} office:version="1.3">${odtStyles(lang, isRightToLeft, paper)}</office:document-styles>`;

  // The manifest and the archive are both made from this map, so a part added here appears in
  // both.
  const files = new Map<string, { type: string; content: Uint8Array }>();
  const add = (path: string, type: string, written: Uint8Array | string) =>
    files.set(path, { type, content: typeof written === 'string' ? strToU8(written) : written });
  add('content.xml', 'text/xml', content);
  add('styles.xml', 'text/xml', styles);
  add('meta.xml', 'text/xml', meta);
  add('settings.xml', 'text/xml', SETTINGS);
  for (const [src, path] of writer.pictures) {
    // The assertion relies on the writer listing only sources that `pictures` holds; a source
    // without bytes would throw on the next line.
    const picture = pictures.get(src)!;
    add(path, picture.type || 'image/png', picture.bytes);
  }
  // A formula is a small document in a folder of its own. The folder gets its own manifest entry
  // below, with a closing slash and the formula type.
  for (const { path, xml } of writer.formulas) add(`${path}/content.xml`, 'text/xml', xml);

  const entries = [
    ['/', TYPE],
    ...[...files].map(([path, { type }]) => [path, type]),
    ...writer.formulas.map(({ path }) => [`${path}/`, 'application/vnd.oasis.opendocument.formula']),
  ].map(([path, type]) => `<manifest:file-entry manifest:full-path="${path}" manifest:media-type="${type}"/>`);
  const manifest = `${XML}<manifest:manifest xmlns:manifest="urn:oasis:names:tc:opendocument:xmlns:manifest:1.0" manifest:version="1.3">${entries.join('')}</manifest:manifest>`;
  // The order of the keys is the order in the archive, so `mimetype` has to stay first. Level 0
  // stores it uncompressed, which lets a reader find the type at a fixed place.
  return zipSync({
    // Readers look for it at the very beginning.
    mimetype: [strToU8(TYPE), { level: 0 }],
    ...Object.fromEntries([...files].map(([path, file]) => [path, file.content])),
    'META-INF/manifest.xml': strToU8(manifest),
  });
}

/** Only these have a style that begins a page. */
function takesBreak(block: DocBlock): boolean {
  // A subtitle or an aligned paragraph has a style without a break variant, so `docToOdt` puts a
  // `PageBegin` paragraph before it.
  return block.kind === 'heading' || (block.kind === 'para' && !block.subtitle && !block.align);
}

/** Formulas stand on the line of their words, and below the last line of a cell is as much room as below any other. */
const SETTINGS =
  `${XML}<office:document-settings${NAMESPACES} office:version="1.3"><office:settings><config:config-item-set config:name="ooo:configuration-settings">` +
  '<config:config-item config:name="MathBaselineAlignment" config:type="boolean">true</config:config-item>' +
  '<config:config-item config:name="AddParaSpacingToTableCells" config:type="boolean">true</config:config-item>' +
  '</config:config-item-set></office:settings></office:document-settings>';
