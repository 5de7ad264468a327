// What a presentation's file holds beside its slides: one master with one layout and one theme, its pictures and typefaces,
// and the lists that say what everything is.
import { createHash } from 'node:crypto';
import { strToU8, type Zippable, zipSync } from 'fflate';
import { SLIDE_H_IN, SLIDE_W_IN } from '#shared/exports/deck/slide-size.ts';
import { xmlEscape } from '#shared/exports/xml-escape.ts';
import { EXPORT_BADGE_BRAND } from '../badge.ts';
import { type EmbeddedTypeface, FACE_STYLES } from './deck-fonts.ts';
import { layoutXml, masterXml, NAMESPACES, themeXml } from './master.ts';

/**
 * The markup of a slide and its `relations` belong together: ids in the one are looked up in the
 * other. In the same way `media` has to be the collection whose paths the slides refer to.
 */
export interface Presentation {
  title: string;
  /** As "en-US". */
  lang: string;
  /** What new texts are written in. */
  typeface: string;
  embedded: readonly EmbeddedTypeface[];
  slides: readonly { xml: string; relations: Relations }[];
  media: Media;
}

/** What a part of the file refers to. */
export interface Relations {
  /** Answers the id by which the part's markup names it. The same thing has one id. */
  add(kind: string, target: string, isOutside?: boolean): string;
  /**
   * Holds what was added up to this call, so it is asked for last.
   */
  xml(): string;
}

/** Pictures and sounds; each is there once, however many slides show it. */
export interface Media {
  /** Answers its path from a slide. */
  add(bytes: Uint8Array): string;
  /**
   * The same map that `add` fills, not a copy: it grows with later pictures.
   */
  files: ReadonlyMap<string, Uint8Array>;
}

/**
 * Has to be the very start of a part. `zipPresentation` puts it there, so markup handed to it
 * comes without.
 */
const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';

/**
 * Ids are kept by the whole attribute text, so the same target under another kind, or once inside
 * and once outside, gets an id of its own. Adding A, A, B answers rId1, rId1, rId2.
 */
export function relations(): Relations {
  const ids = new Map<string, string>();
  return {
    add(kind, target, isOutside = false) {
      // Only the target is escaped, as an address may hold "&"; `kind` must be a plain
      // relationship name. Without the external mode an address would be taken for a path within
      // the file.
      const link = `Type="${OFFICE}/relationships/${kind}" Target="${xmlEscape(target)}"${isOutside ? ' TargetMode="External"' : ''}`;
      const id = ids.get(link) ?? `rId${ids.size + 1}`;
      // Setting a known link again leaves the size as it is, so the next new id is still unused.
      ids.set(link, id);
      return id;
    },
    xml: () => relationsXml([...ids].map(([link, id]) => `<Relationship Id="${id}" ${link}/>`).join('')),
  };
}

/**
 * Also serves the relations of the whole file, some of whose types begin with PACKAGE, which `add`
 * can't express.
 */
function relationsXml(all: string): string {
  return `${XML}<Relationships xmlns="${PACKAGE}/relationships">${all}</Relationships>`;
}

/**
 * Equal bytes are recognised by their hash and share one name. The array itself is kept, so it
 * must not be changed after it was added. Numbers run on across formats: media1.png, then
 * media2.wav.
 */
export function mediaFiles(): Media {
  const files = new Map<string, Uint8Array>();
  const names = new Map<string, string>();
  return {
    files,
    add(bytes) {
      const content = createHash('sha256').update(bytes).digest('base64');
      let name = names.get(content);
      if (!name) {
        name = `media${files.size + 1}.${formatOf(bytes)}`;
        names.set(content, name);
        files.set(name, bytes);
      }
      return `../media/${name}`;
    },
  };
}

/**
 * Goes by the first byte alone: anything that begins like neither PNG nor JPEG, empty input too,
 * is named as a sound. Each answer needs its entry in KNOWN_FILES.
 */
function formatOf(bytes: Uint8Array): 'png' | 'jpeg' | 'wav' {
  return bytes[0] === 0x89 ? 'png' : bytes[0] === 0xff ? 'jpeg' : 'wav';
}

/**
 * The format takes whole numbers: 7.5 inches are 6858000. NaN becomes 0, so that it never gets
 * into the markup.
 */
export function emu(inches: number): number {
  return Math.round(inches * 914_400) || 0;
}

export function zipPresentation(presentation: Presentation): Uint8Array {
  const { title, lang, typeface, embedded, slides, media } = presentation;
  const parts: Zippable = {};
  const types: string[] = [];
  // Reads `links` at once, so everything that a part refers to must be entered before the part is
  // added.
  const add = (path: string, kind: string, xml: string, links?: Relations) => {
    parts[path] = strToU8(XML + xml);
    types.push(`<Override PartName="/${path}" ContentType="application/vnd.openxmlformats-${kind}+xml"/>`);
    // Relations lie in a folder beside their part: ppt/slides/slide1.xml has
    // ppt/slides/_rels/slide1.xml.rels.
    if (links) parts[path.replace(/[^/]*$/, '_rels/$&.rels')] = strToU8(links.xml());
  };
  const slideKind = 'officedocument.presentationml';

  const own = relations();
  const masterId = own.add('slideMaster', 'slideMasters/slideMaster1.xml');
  own.add('theme', 'theme/theme1.xml');
  // Writes the slides while it lists them; the list gives their order in the presentation. Slide
  // ids may not be below 256, so the first slide has 256 and the second 257.
  const slideIds = slides.map(({ xml, relations: links }, at) => {
    const file = `slides/slide${at + 1}.xml`;
    add(`ppt/${file}`, `${slideKind}.slide`, xml, links);
    return `<p:sldId id="${256 + at}" r:id="${own.add('slide', file)}"/>`;
  });
  const typefaces = embedded.map(({ name, styles }) => {
    const faces = FACE_STYLES.map((style) => {
      // The count of parts so far makes the name unique. Two slides with their relations are four
      // parts, so the first typeface file is font4 and the next font5. A style that is not there
      // adds no part and leaves its number to the next.
      const file = `fonts/font${Object.keys(parts).length}.fntdata`;
      if (!styles[style]) return '';
      parts[`ppt/${file}`] = styles[style];
      return `<p:${style} r:id="${own.add('font', file)}"/>`;
    });
    return `<p:embeddedFont><p:font typeface="${xmlEscape(name)}"/>${faces.join('')}</p:embeddedFont>`;
  });
  // Comes after slides and typefaces, as these enter themselves in `own`, which is written out
  // here.
  add(
    'ppt/presentation.xml',
    `${slideKind}.presentation.main`,
    `<p:presentation ${NAMESPACES}${typefaces.length ? ' embedTrueTypeFonts="1" saveSubsetFonts="1"' : ''}>` +
      `<p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="${masterId}"/></p:sldMasterIdLst>` +
      `<p:sldIdLst>${slideIds.join('')}</p:sldIdLst>` +
      `<p:sldSz cx="${emu(SLIDE_W_IN)}" cy="${emu(SLIDE_H_IN)}"/><p:notesSz cx="${emu(7.5)}" cy="${emu(10)}"/>` +
      `${typefaces.length ? `<p:embeddedFontLst>${typefaces.join('')}</p:embeddedFontLst>` : ''}</p:presentation>`,
    own,
  );

  // Master and layout refer to each other, each from its own relations, with targets relative to
  // its own folder. The layout's id is needed before the master's markup can be made.
  const ofMaster = relations();
  const layoutId = ofMaster.add('slideLayout', '../slideLayouts/slideLayout1.xml');
  ofMaster.add('theme', '../theme/theme1.xml');
  add('ppt/slideMasters/slideMaster1.xml', `${slideKind}.slideMaster`, masterXml(layoutId, lang), ofMaster);
  const ofLayout = relations();
  ofLayout.add('slideMaster', '../slideMasters/slideMaster1.xml');
  add('ppt/slideLayouts/slideLayout1.xml', `${slideKind}.slideLayout`, layoutXml(), ofLayout);
  add('ppt/theme/theme1.xml', 'officedocument.theme', themeXml(typeface));

  add('docProps/core.xml', 'package.core-properties', coreXml(title, lang));
  add(
    'docProps/app.xml',
    'officedocument.extended-properties',
    `<Properties xmlns="${OFFICE}/extended-properties"><Application>${EXPORT_BADGE_BRAND}</Application></Properties>`,
  );
  // Where a reader starts: these targets are relative to the root of the file. It is no part with
  // an entry in `types`; its ending is enough.
  parts['_rels/.rels'] = strToU8(
    relationsXml(
      [
        [`${OFFICE}/relationships/officeDocument`, 'ppt/presentation.xml'],
        [`${PACKAGE}/relationships/metadata/core-properties`, 'docProps/core.xml'],
        [`${OFFICE}/relationships/extended-properties`, 'docProps/app.xml'],
      ]
        .map(([type, target], at) => `<Relationship Id="rId${at + 1}" Type="${type}" Target="${target}"/>`)
        .join(''),
    ),
  );
  // Pictures are as small as they get.
  for (const [name, bytes] of media.files) parts[`ppt/media/${name}`] = [bytes, { level: 0 }];
  // Pictures, sounds, typefaces and relations are known by their endings; parts written by `add`
  // have entries of their own that override these.
  const known = Object.entries(KNOWN_FILES).map(
    ([end, type]) => `<Default Extension="${end}" ContentType="${type}"/>`,
  );
  // Has to wait until the last `add`, or `types` would lack a part.
  const all = `<Types xmlns="${PACKAGE}/content-types">${known.join('')}${types.join('')}</Types>`;
  return zipSync({ '[Content_Types].xml': strToU8(XML + all), ...parts });
}

const KNOWN_FILES = {
  rels: 'application/vnd.openxmlformats-package.relationships+xml',
  xml: 'application/xml',
  png: 'image/png',
  jpeg: 'image/jpeg',
  wav: 'audio/wav',
  fntdata: 'application/x-fontdata',
};

function coreXml(title: string, lang: string): string {
  // Cuts the milliseconds off and puts the zone back: 03:04:05.678Z becomes 03:04:05Z.
  const now = `${new Date().toISOString().slice(0, 19)}Z`;
  return (
    `<cp:coreProperties xmlns:cp="${PACKAGE}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"` +
    ' xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">' +
    `<dc:title>${xmlEscape(title)}</dc:title><dc:language>${xmlEscape(lang)}</dc:language>` +
    `<dcterms:created xsi:type="dcterms:W3CDTF">${now}</dcterms:created></cp:coreProperties>`
  );
}
