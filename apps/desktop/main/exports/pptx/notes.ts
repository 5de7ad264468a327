// What a speaker has noted down for a slide, on a sheet of its own: the slide above, the words below it.
import { xmlEscape } from '#shared/exports/xml-escape.ts';
import { COLOUR_MAP, NAMESPACES, shapeTree } from './master.ts';

/** Of a sheet that is 7.5 inches wide and 10 high. */
const SLIDE = '<a:off x="685800" y="685800"/><a:ext cx="5486400" cy="3086100"/>';
const WORDS = '<a:off x="685800" y="4114800"/><a:ext cx="5486400" cy="4343400"/>';

export function notesXml(notes: string, lang: string): string {
  const lines = notes.split('\n').map((line) => {
    const look = `lang="${xmlEscape(lang)}"`;
    return `<a:p>${line ? `<a:r><a:rPr ${look}/><a:t>${xmlEscape(line)}</a:t></a:r>` : `<a:endParaRPr ${look}/>`}</a:p>`;
  });
  return (
    `<p:notes ${NAMESPACES}><p:cSld>${shapeTree(slideAndWords(lines.join('')))}</p:cSld>` +
    '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:notes>'
  );
}

/** Says where the slide and the words stand on each of these sheets. */
export function notesMasterXml(lang: string): string {
  const empty = `<a:p><a:endParaRPr lang="${xmlEscape(lang)}"/></a:p>`;
  return (
    `<p:notesMaster ${NAMESPACES}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>` +
    `${shapeTree(slideAndWords(empty, true))}</p:cSld>${COLOUR_MAP}` +
    '<p:notesStyle><a:lvl1pPr algn="l"><a:defRPr sz="1200"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill>' +
    '<a:latin typeface="+mn-lt"/><a:ea typeface="+mn-ea"/><a:cs typeface="+mn-cs"/></a:defRPr></a:lvl1pPr></p:notesStyle></p:notesMaster>'
  );
}

function slideAndWords(paragraphs: string, isPlaced = false): string {
  const place = (box: string) =>
    isPlaced
      ? `<p:spPr><a:xfrm>${box}</a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr>`
      : '<p:spPr/>';
  return (
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Slide"/><p:cNvSpPr><a:spLocks noGrp="1" noRot="1" noChangeAspect="1"/></p:cNvSpPr>' +
    `<p:nvPr><p:ph type="sldImg"/></p:nvPr></p:nvSpPr>${place(SLIDE)}</p:sp>` +
    '<p:sp><p:nvSpPr><p:cNvPr id="3" name="Notes"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr>' +
    `<p:nvPr><p:ph type="body" idx="1"/></p:nvPr></p:nvSpPr>${place(WORDS)}` +
    `<p:txBody><a:bodyPr/><a:lstStyle/>${paragraphs}</p:txBody></p:sp>`
  );
}
