// Whether something of a text would run in a page whose own script puts it in there as markup, such as a row of a table.
import { decodeHTML } from 'entities/decode';

/** Figures, words and plain tags don't. It may stand in the strings of JSON, and a tag may begin in one cell and end in another. */
export function runsAsMarkup(text: string): boolean {
  return RUNS.test(decodeHTML(text.replace(ESCAPED, unescaped)));
}

/** How the names of events begin for which an element may have a handler. Hardly a word is “on” with one of these before it. */
const EVENTS = `abort afterprint animation auxclick before begin blur cancel canplay change click close command content context copy cuechange
  cut dblclick drag drop durationchange emptied encrypted end enterpicture error focus formdata fullscreen gamepad gotpointer hashchange
  input invalid key languagechange leavepicture load lostpointer message mouse offline online pagehide pageshow paste pause play pointer
  popstate progress ratechange rejection repeat reset resize scroll search security seek select slotchange stalled storage submit suspend
  timeupdate toggle touch transition unhandled unload volumechange waiting webkit wheel`;
const HANDLER = `on(?:${EVENTS.split(/\s+/).join('|')})[a-z]*\\s*`;
/** Its value may stand in the next cell. */
const HANDLER_IN_TAG = new RegExp(`<[a-z][^<>]*(?:/${HANDLER}=|\\s${HANDLER}["',;|])`);
/** It ends the attribute that the page's script writes around it. */
const HANDLER_ALONE = new RegExp(`(?:[\\s"']|["']/)${HANDLER}=`);
/** Browsers read over the spaces in it. Without any of these signs behind it, as in the name of a book, it does nothing. */
const SCRIPT_ADDRESS = /j\s*a\s*v\s*a\s*s\s*c\s*r\s*i\s*p\s*t\s*:[^(=`%]*[(=`%]/;
const RUNS = new RegExp(
  [/<(?:script|base)\b|\bsrcdoc\b/, HANDLER_IN_TAG, HANDLER_ALONE, SCRIPT_ADDRESS]
    .map(({ source }) => source)
    .join('|'),
  'i',
);

const ESCAPED = /\\(?:u([\da-f]{4})|x([\da-f]{2})|[tnr])/gi;

function unescaped(_: string, long?: string, short?: string): string {
  const code = long ?? short;
  return code ? String.fromCharCode(Number.parseInt(code, 16)) : ' ';
}
