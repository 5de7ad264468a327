// How the blocks of an OpenDocument file look: calm, like a document on screen.
import { type DocListFormat, type DocModelPaper, USUAL_PAPER } from '../model/doc-model.ts';
import { xmlEscape } from '../xml-escape.ts';

/**
 * Builds the style parts of an OpenDocument file as strings: page and paragraph styles, lists, and
 * the looks of tables, cells and frames. Nothing is kept between calls; the result depends on the
 * arguments and the constants here. The body's markup refers to these styles purely by name, as
 * with `H2Break`, `P_center` or `LCheck`, so a name changed here must change there too. Styles for
 * lines read from the right are made on demand, from the names that the body's writer has noted.
 */
const HEADING_SIZES = [22, 17, 14, 12.5, 11.5, 11];

/** Beside the words of a quote, of a list's rows at each depth, and in a cell. */
export const QUOTE_INDENT_CM = 0.8;
/**
 * The list styles indent by this, and the body's writer subtracts it from the room for pictures,
 * so that indent and picture width change together.
 */
export const LIST_STEP_CM = 0.7;
export const CELL_PADDING_CM = 0.15;

/**
 * The four parts come back in the order that the format prescribes: fonts, styles, automatic
 * styles, master styles. The paper is in inches.
 */
export function odtStyles(
  lang: string,
  isRightToLeft: boolean,
  { width, height, margin }: DocModelPaper = USUAL_PAPER,
): string {
  // "pt-br" gives the language "pt" and the country "BR". In "zh-Hant" the second part isn't two
  // letters long, so the country is "none".
  const [language = 'en', region] = xmlEscape(lang).split('-');
  const country = region && /^[A-Z]{2}$/i.test(region) ? region.toUpperCase() : 'none';
  const orientation = width > height ? 'landscape' : 'portrait';
  const sheet = `fo:page-width="${width}in" fo:page-height="${height}in" style:print-orientation="${orientation}" fo:margin="${margin}in"`;
  // Set on the default style, from which all paragraphs inherit, so that such a document needs no
  // `_R` styles.
  const direction = isRightToLeft ? ` fo:text-align="end" ${RIGHT_TO_LEFT}` : '';
  // Each style names its parent and states only what differs: `H2Break` is `Heading_20_2` with a
  // page break before it. `_20_` is how a style's name writes a space, and the display name shows
  // it as one.
  const rows = [
    `<style:default-style style:family="paragraph"><style:paragraph-properties${direction}/>` +
      `<style:text-properties style:font-name="Inter" fo:font-size="11pt" fo:language="${language}" fo:country="${country}"/></style:default-style>`,
    // No row is cut in two by the end of a page.
    '<style:default-style style:family="table-row"><style:table-row-properties fo:keep-together="always"/></style:default-style>',
    style('Standard', '', 'fo:margin-bottom="0.25cm" fo:line-height="130%"'),
    style('PBreak', 'Standard', BREAK),
    // Before a table, a list or a picture, which can't begin a page themselves.
    style(
      'PageBegin',
      'Standard',
      `${BREAK} fo:margin-bottom="0cm" fo:line-height="0.05cm"`,
      'fo:font-size="1pt"',
    ),
    ...['left', 'center', 'right', 'justify'].map((align) =>
      style(`P_${align}`, 'Standard', `fo:text-align="${align === 'right' ? 'end' : align}"`),
    ),
    style(
      'Title',
      'Standard',
      'fo:margin-bottom="0.4cm" fo:line-height="115%"',
      'fo:font-size="26pt" fo:font-weight="bold"',
    ),
    style('TitleBreak', 'Title', BREAK),
    style('Subtitle', 'Standard', 'fo:margin-bottom="0.5cm"', 'fo:font-size="14pt" fo:color="#5f6368"'),
    ...HEADING_SIZES.flatMap((size, at) => [
      style(
        `Heading_20_${at + 1}`,
        'Standard',
        'fo:margin-top="0.55cm" fo:margin-bottom="0.2cm" fo:line-height="120%" fo:keep-with-next="always"',
        `fo:font-size="${size}pt" fo:font-weight="bold"`,
        ` style:display-name="Heading ${at + 1}" style:default-outline-level="${at + 1}"`,
      ),
      style(`H${at + 1}Break`, `Heading_20_${at + 1}`, BREAK),
    ]),
    style(
      'Quotations',
      'Standard',
      `fo:margin-left="${QUOTE_INDENT_CM}cm" fo:margin-right="${QUOTE_INDENT_CM}cm"`,
      'fo:font-style="italic"',
    ),
    style(
      'Preformatted_20_Text',
      'Standard',
      'fo:margin-bottom="0cm" fo:background-color="#f5f5f5"',
      'style:font-name="Courier New" fo:font-size="9.5pt"',
      ' style:display-name="Preformatted Text"',
    ),
    style('Rule', 'Standard', 'fo:border-bottom="0.5pt solid #9aa0a6" fo:margin-bottom="0.4cm"'),
    style('Caption', 'P_center', 'fo:margin-bottom="0.45cm"', 'fo:font-size="9.5pt" fo:color="#5f6368"'),
    style('TableHead', 'Standard', '', 'fo:font-weight="bold"'),
  ];
  // Only the paragraph, text and row styles go through `forAllScripts`; the page layout has no
  // fonts to repeat.
  return (
    `${ODT_FONTS}<office:styles>${forAllScripts(rows.join(''))}</office:styles>` +
    `<office:automatic-styles><style:page-layout style:name="Page"><style:page-layout-properties ${sheet}/></style:page-layout></office:automatic-styles>` +
    '<office:master-styles><style:master-page style:name="Standard" style:page-layout-name="Page"/></office:master-styles>'
  );
}

/** The same look for letters that count as another kind of writing, such as Arabic and Chinese ones. */
export function forAllScripts(styles: string): string {
  // `fo:font-size="11pt"` stays and is followed by `style:font-size-asian` and
  // `style:font-size-complex` with the same value. Run this once on a text: a second pass would
  // find the first attribute again and write the others twice, which XML forbids.
  return styles.replace(
    / (?:fo|style):(font-(?:size|weight|style|name))="([^"]*)"/g,
    (look, name, value) => `${look} style:${name}-asian="${value}" style:${name}-complex="${value}"`,
  );
}

const RIGHT_TO_LEFT = 'style:writing-mode="rl-tb"';

/** The same style for a line that is read from the right. It stays where its author has put it. */
export function turnedStyle(name: string): string {
  // Aligned paragraphs and captions keep the alignment of their parent, so a centred line stays
  // centred and only its direction turns. The others are moved to the right edge.
  const align = /^(?:P_|Caption)/.test(name) ? '' : 'fo:text-align="end" ';
  return (
    `<style:style style:name="${name}_R" style:family="paragraph" style:parent-style-name="${name}">` +
    `<style:paragraph-properties ${align}${RIGHT_TO_LEFT}/></style:style>`
  );
}

/** Programs without the first one take the next. */
export const ODT_FONTS = `<office:font-face-decls>${[
  ['Inter', "Inter, Arial, 'Liberation Sans'", 'swiss', 'variable'],
  ['Courier New', "'Courier New', 'Liberation Mono'", 'modern', 'fixed'],
]
  .map(
    ([name, families, generic, pitch]) =>
      `<style:font-face style:name="${name}" svg:font-family="${families}" style:font-family-generic="${generic}" style:font-pitch="${pitch}"/>`,
  )
  .join('')}</office:font-face-decls>`;

/** Tables, pictures and formulas have no styles that a person chooses from. */
export function odtObjectStyles(isRightToLeft: boolean): string {
  // `Tbl` follows the document and `Tbl_R` is always read from the right, so in a document read
  // from the right both look the same.
  const table = (name: string, direction: string) =>
    `<style:style style:name="${name}" style:family="table"><style:table-properties table:align="margins" fo:margin-bottom="0.4cm" ${direction}/></style:style>`;
  return table('Tbl', isRightToLeft ? RIGHT_TO_LEFT : '') + table('Tbl_R', RIGHT_TO_LEFT) + OBJECT_STYLES;
}

/**
 * No padding below, because the paragraphs in a cell bring 0.25 cm of margin from `Standard`.
 */
const OBJECT_STYLES =
  `<style:style style:name="Cell" style:family="table-cell"><style:table-cell-properties fo:padding="${CELL_PADDING_CM}cm" fo:padding-bottom="0cm" fo:border="0.5pt solid #bdc1c6"/></style:style>` +
  '<style:style style:name="Pic" style:family="graphic"><style:graphic-properties style:vertical-pos="top" style:vertical-rel="baseline"/></style:style>' +
  '<style:style style:name="Fml" style:family="graphic"><style:graphic-properties style:vertical-pos="middle" style:vertical-rel="text"/></style:style>';

/** Bullets, numbers, and a list whose boxes stand in its words. */
export function odtListStyles(): string {
  // The words start at the indent and the sign hangs 0.6 cm to the left of it: at level 2 the
  // words are at 1.4 cm and the sign at 0.8 cm. The tab stop has to equal the margin, or the first
  // line would not align with the rest.
  const level = (tag: string, at: number, more: string) =>
    `<text:list-level-style-${tag} text:level="${at}" ${more}><style:list-level-properties text:list-level-position-and-space-mode="label-alignment">` +
    `<style:list-level-label-alignment text:label-followed-by="listtab" text:list-tab-stop-position="${LIST_STEP_CM * at}cm" fo:text-indent="-0.6cm" fo:margin-left="${LIST_STEP_CM * at}cm"/>` +
    `</style:list-level-properties></text:list-level-style-${tag}>`;
  // Levels count from 1. The three bullets take turns, so level 4 has the same one as level 1.
  const levels = Array.from({ length: 10 }, (_, at) => at + 1);
  return [
    list(
      'LBullet',
      levels.map((at) => level('bullet', at, `text:bullet-char="${'•◦▪'[(at - 1) % 3]}"`)),
    ),
    ...NUMBERS.map(([format, sign]) =>
      list(
        numberStyle(format),
        levels.map((at) => level('number', at, `style:num-suffix="." style:num-format="${sign}"`)),
      ),
    ),
    list(
      'LCheck',
      levels.map((at) => level('number', at, 'style:num-format=""')),
    ),
  ].join('');
}

/**
 * Each format needs a row here. The type doesn't demand it, and without one `numberStyle` would
 * name a list style that is never defined.
 */
const NUMBERS: [format: DocListFormat | undefined, sign: string][] = [
  [undefined, '1'],
  ['lower-alpha', 'a'],
  ['upper-alpha', 'A'],
  ['lower-roman', 'i'],
  ['upper-roman', 'I'],
];

/** The style of a numbered list. */
export function numberStyle(format: DocListFormat | undefined): string {
  // Used both where the styles are defined and where lists refer to them, which keeps the names
  // alike.
  return format ? `LNumber-${format}` : 'LNumber';
}

/**
 * A paragraph property, so it belongs in the third argument of `style`.
 */
const BREAK = 'fo:break-before="page"';

function list(name: string, levels: readonly string[]): string {
  return `<text:list-style style:name="${name}">${levels.join('')}</text:list-style>`;
}

/**
 * `paragraph`, `text` and `more` are finished attributes, and `more` brings its own leading space.
 * An empty parent leaves the attribute out, as for `Standard`, the root of the others; an empty
 * `text` leaves out the whole element.
 */
function style(name: string, parent: string, paragraph: string, text = '', more = ''): string {
  return (
    `<style:style style:name="${name}" style:family="paragraph"${parent && ` style:parent-style-name="${parent}"`}${more}>` +
    `<style:paragraph-properties ${paragraph}/>${text && `<style:text-properties ${text}/>`}</style:style>`
  );
}
