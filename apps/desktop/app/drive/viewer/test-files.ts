// Small real files of the kinds that the viewer draws, written for tests.
import { strToU8, zipSync } from 'fflate';

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * A page for each content stream. The fonts aren't in the file: /F1 is a standard one, /F2 holds signs, and /F3 is
 * Japanese, which can't be read without a character map.
 */
export function pdfOf(streams: string[], trailer = ''): Bytes {
  const japanese = '/Type/Font/BaseFont/HeiseiMin-W3';
  const fonts = `/F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>/F2<</Type/Font/Subtype/Type1/BaseFont/ZapfDingbats>>
    /F3<<${japanese}/Subtype/Type0/Encoding/90ms-RKSJ-H/DescendantFonts[<<${japanese}/Subtype/CIDFontType0
    /CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>/FontDescriptor<</FontName/HeiseiMin-W3/Flags 6>>>>]>>`;
  const kids = streams.map((_, page) => `${3 + page * 2} 0 R`).join(' ');
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${streams.length}/Kids[${kids}]/MediaBox[0 0 595 842]/Resources<</Font<<${fonts}>>>>>>`,
    ...streams.flatMap((stream, page) => [
      `<</Type/Page/Parent 2 0 R/Contents ${4 + page * 2} 0 R>>`,
      `<</Length ${stream.length}>>stream\n${stream}\nendstream`,
    ]),
  ];
  let file = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  return strToU8(
    `${file}${table}trailer<</Size ${objects.length + 1}/Root 1 0 R${trailer}>>\nstartxref\n${file.length}\n%%EOF`,
  ) as Bytes;
}

export function pdfLine(words: string): string {
  return `BT /F1 32 Tf 72 740 Td (${words}) Tj ET`;
}

/** What a file with a password has in its trailer. */
export const PDF_PASSWORD = `/ID[<01><01>]/Encrypt<</Filter/Standard/V 1/R 2/P -4/O<${'ab'.repeat(32)}>/U<${'cd'.repeat(32)}>>>`;

/** A link of a part: its id, its type and its target. */
export type Link = [id: string, type: string, target: string];

export function docxOf(body: string, links: Link[] = [], more: Record<string, string | Bytes> = {}): Bytes {
  return archiveOf({
    '_rels/.rels': linksOf([['main', 'officeDocument', 'word/document.xml']]),
    'word/_rels/document.xml.rels': linksOf(links),
    'word/document.xml': `<w:document ${NAMES}><w:body>${body}<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>
      <w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440"/></w:sectPr></w:body></w:document>`,
    ...more,
  });
}

export interface TestSlide {
  isHidden?: boolean;
  shapes: string;
  ground?: string;
  notes?: string;
  links?: Link[];
}

/** 1280 by 720. Its master has a teal band; the title's place is the master's, the body's place the layout's. */
export function pptxOf(slides: TestSlide[], more: Record<string, string | Bytes> = {}): Bytes {
  const part = (name: string, shapes: string, ground = '', after = ''): string =>
    `<p:${name} ${NAMES}><p:cSld>${ground}<p:spTree>${shapes}</p:spTree></p:cSld>${after}</p:${name}>`;
  const level = (n: number, size: number, margin: number): string =>
    `<a:lvl${n}pPr marL="${margin}" indent="-342900"><a:spcBef><a:spcPts val="1000"/></a:spcBef><a:buChar char="•"/><a:defRPr sz="${size}"/></a:lvl${n}pPr>`;
  const colours = Object.entries({ dk1: '1C2321', lt1: 'FFFFFF', accent1: '0C716B' });
  const files: Record<string, string | Bytes> = {
    'ppt/presentation.xml': `<p:presentation ${NAMES}><p:sldIdLst>${slides.map((_, at) => `<p:sldId id="${256 + at}" r:id="s${at}"/>`).join('')}</p:sldIdLst>
      <p:sldSz cx="12192000" cy="6858000"/></p:presentation>`,
    // The order of the slides is that of the list, whatever their files are called.
    'ppt/_rels/presentation.xml.rels': linksOf(
      slides.map((_, at) => [`s${at}`, 'slide', `slides/slide${slides.length - at}.xml`]),
    ),
    'ppt/theme/theme1.xml': `<a:theme ${NAMES}><a:themeElements><a:clrScheme>${colours.map(([role, value]) => `<a:${role}><a:srgbClr val="${value}"/></a:${role}>`).join('')}</a:clrScheme>
      <a:fontScheme><a:majorFont><a:latin typeface="Georgia"/></a:majorFont></a:fontScheme></a:themeElements></a:theme>`,
    'ppt/slideMasters/slideMaster1.xml': part(
      'sldMaster',
      shape({ at: [0, 700, 1280, 20], look: ACCENT }) +
        shape({ role: 'type="title"', at: [80, 40, 1120, 120], lines: ['A title'] }),
      '',
      `<p:clrMap tx1="dk1" bg1="lt1"/><p:txStyles><p:titleStyle><a:lvl1pPr><a:defRPr sz="4200" b="1">${ACCENT}<a:latin typeface="+mj-lt"/></a:defRPr></a:lvl1pPr></p:titleStyle>
        <p:bodyStyle>${level(1, 2700, 342_900)}${level(2, 2100, 800_100)}</p:bodyStyle></p:txStyles>`,
    ),
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': linksOf([['t', 'theme', '../theme/theme1.xml']]),
    'ppt/slideLayouts/slideLayout1.xml': part(
      'sldLayout',
      shape({ role: 'type="title"' }) + shape({ role: 'idx="1"', at: [80, 180, 640, 480] }),
    ),
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': linksOf([
      ['m', 'slideMaster', '../slideMasters/slideMaster1.xml'],
    ]),
  };
  for (const [at, { shapes, ground, notes = '', links = [], isHidden }] of slides.entries()) {
    const n = slides.length - at;
    files[`ppt/slides/slide${n}.xml`] = part(
      'sld',
      shapes,
      ground && `<p:bg><p:bgPr>${ground}</p:bgPr></p:bg>`,
    ).replace('<p:sld ', isHidden ? '<p:sld show="0" ' : '<p:sld ');
    files[`ppt/notesSlides/notes${n}.xml`] = part('notes', shape({ role: 'type="body"', lines: [notes] }));
    files[`ppt/slides/_rels/slide${n}.xml.rels`] = linksOf([
      ['l', 'slideLayout', '/ppt/slideLayouts/slideLayout1.xml'],
      ['n', 'notesSlide', `../notesSlides/notes${n}.xml`],
      ...links,
    ]);
  }
  return archiveOf({ ...files, ...more });
}

export const ACCENT = '<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>';

/** `at`: left, top, width and height in pixels. A line that begins with "-" is of the second level. */
export function shape({
  role,
  at,
  look = '',
  lines,
}: {
  role?: string;
  at?: number[];
  look?: string;
  lines?: string[];
}): string {
  const paragraphs = lines?.map(
    (line) =>
      `<a:p><a:pPr lvl="${Number(line.startsWith('-'))}"/><a:r><a:t>${line.replace(/^-/, '')}</a:t></a:r></a:p>`,
  );
  return `<p:sp><p:nvSpPr><p:nvPr>${role ? `<p:ph ${role}/>` : ''}</p:nvPr></p:nvSpPr>
    <p:spPr>${at ? `<a:xfrm>${placeAt(at)}</a:xfrm>` : ''}${look}</p:spPr>
    ${paragraphs ? `<p:txBody><a:bodyPr/>${paragraphs.join('')}</p:txBody>` : ''}</p:sp>`;
}

export function placeAt(pixels: number[], [offset, extent] = ['off', 'ext']): string {
  const [x, y, cx, cy] = pixels.map((length) => length * 9525);
  return `<a:${offset} x="${x}" y="${y}"/><a:${extent} cx="${cx}" cy="${cy}"/>`;
}

export function archiveOf(files: Record<string, string | Bytes>): Bytes {
  const parts = Object.entries(files).map(([path, content]) => [
    path,
    typeof content === 'string' ? strToU8(content) : content,
  ]);
  return zipSync(Object.fromEntries(parts)) as Bytes;
}

const FORMATS = 'http://schemas.openxmlformats.org';
const LINKS = `${FORMATS}/officeDocument/2006/relationships`;
const NAMES = `xmlns:w="${FORMATS}/wordprocessingml/2006/main" xmlns:p="${FORMATS}/presentationml/2006/main"
  xmlns:a="${FORMATS}/drawingml/2006/main" xmlns:r="${LINKS}"`;

function linksOf(links: Link[]): string {
  const each = links.map(
    ([id, type, target]) =>
      `<Relationship Id="${id}" Type="${LINKS}/${type}" Target="${target}"${target.includes(':') ? ' TargetMode="External"' : ''}/>`,
  );
  return `<Relationships xmlns="${FORMATS}/package/2006/relationships">${each.join('')}</Relationships>`;
}
