// What every slide of a written presentation stands on: an empty sheet with room for a title. It is there for the slides
// that a person adds; those of the page bring all of their look along.
import { xmlEscape } from '#shared/exports/xml-escape.ts';

/**
 * The shape markup below uses the prefixes a, r and p without declaring them, so the root element
 * around it has to carry this string.
 */
export const NAMESPACES =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"' +
  ' xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"' +
  ' xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';

/** The group that all shapes of a slide lie in. */
export function shapeTree(shapes: string): string {
  // The group itself takes id 1, so the shapes handed in count from 2. They go in as finished
  // markup, unescaped. As the group's frame and its child frame are both zero, nothing is shifted
  // or scaled.
  return (
    '<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>' +
    '<p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>' +
    `${shapes}</p:spTree>`
  );
}

/**
 * Lengths are in EMU, 914,400 to the inch: 731520 is 0.8 inches from the left, 548640 is 0.6 from
 * the top. Master and layout both hold this shape, and its title type ties the two together.
 */
const TITLE =
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr>' +
  '<p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr>' +
  '<p:spPr><a:xfrm><a:off x="731520" y="548640"/><a:ext cx="10728960" cy="1097280"/></a:xfrm>' +
  '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr>' +
  '<p:txBody><a:bodyPr anchor="t"><a:noAutofit/></a:bodyPr><a:lstStyle/><a:p><a:endParaRPr/></a:p></p:txBody></p:sp>';

/**
 * `layoutId` must be the id that the master's own relations gave to the layout, or the layout
 * can't be found from here.
 */
export function masterXml(layoutId: string, lang: string): string {
  const colours =
    'bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4"' +
    ' accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"';
  // Sizes are hundredths of a point: 4000 is 40 points. The colour is looked up in steps: tx1
  // becomes dk1 by the colour map, and dk1 is 1F2328 in the theme.
  const text = (size: number, font: 'mj' | 'mn') =>
    `<a:lvl1pPr algn="l"><a:defRPr lang="${xmlEscape(lang)}" sz="${size}">` +
    '<a:solidFill><a:schemeClr val="tx1"/></a:solidFill>' +
    `<a:latin typeface="+${font}-lt"/><a:ea typeface="+${font}-ea"/><a:cs typeface="+${font}-cs"/></a:defRPr></a:lvl1pPr>`;
  return (
    `<p:sldMaster ${NAMESPACES}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>` +
    `${shapeTree(TITLE)}</p:cSld><p:clrMap ${colours}/>` +
    `<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="${layoutId}"/></p:sldLayoutIdLst>` +
    `<p:txStyles><p:titleStyle>${text(4000, 'mj')}</p:titleStyle><p:bodyStyle>${text(2000, 'mn')}</p:bodyStyle>` +
    `<p:otherStyle>${text(1800, 'mn')}</p:otherStyle></p:txStyles></p:sldMaster>`
  );
}

export function layoutXml(): string {
  return (
    `<p:sldLayout ${NAMESPACES} type="titleOnly" preserve="1"><p:cSld name="Title">${shapeTree(TITLE)}</p:cSld>` +
    '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sldLayout>'
  );
}

/**
 * The keys become element names in the theme, in this order, which the format prescribes. Values
 * are six digits without a "#".
 */
const COLOURS = {
  dk1: '1F2328',
  lt1: 'FFFFFF',
  dk2: '3B4450',
  lt2: 'F3F1EC',
  accent1: '2F6F8F',
  accent2: 'C5482A',
  accent3: 'E0A030',
  accent4: '4F8A5B',
  accent5: '7A5C99',
  accent6: '66757C',
  hlink: '2F6F8F',
  folHlink: '7A5C99',
};

/** `typeface` is what new texts are written in. */
export function themeXml(typeface: string): string {
  const colours = Object.entries(COLOURS).map(
    ([name, colour]) => `<a:${name}><a:srgbClr val="${colour}"/></a:${name}>`,
  );
  const fonts = `<a:latin typeface="${xmlEscape(typeface)}"/><a:ea typeface=""/><a:cs typeface=""/>`;
  // phClr stands for the colour named by whatever refers to the style: the master's background
  // asks for bg1, so it is filled with lt1, FFFFFF.
  const fill = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
  // The format wants at least three entries in each of the style lists, so one plain entry is
  // repeated.
  const three = (one: string) => one.repeat(3);
  return (
    '<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" name="Page"><a:themeElements>' +
    `<a:clrScheme name="Page">${colours.join('')}</a:clrScheme>` +
    `<a:fontScheme name="Page"><a:majorFont>${fonts}</a:majorFont><a:minorFont>${fonts}</a:minorFont></a:fontScheme>` +
    `<a:fmtScheme name="Page"><a:fillStyleLst>${three(fill)}</a:fillStyleLst>` +
    `<a:lnStyleLst>${three(`<a:ln w="9525">${fill}</a:ln>`)}</a:lnStyleLst>` +
    `<a:effectStyleLst>${three('<a:effectStyle><a:effectLst/></a:effectStyle>')}</a:effectStyleLst>` +
    `<a:bgFillStyleLst>${three(fill)}</a:bgFillStyleLst></a:fmtScheme></a:themeElements></a:theme>`
  );
}
