// To find the fonts of a document's first lines takes as long as to lay them out. The browser has time for it while it compiles
// the page runtime, which holds up the page itself.

/** As in the stylesheet of documents; the first ones are in nearly every page. */
export const DOCUMENT_FONT =
  'Inter, -apple-system, "Segoe UI Variable Text", "Segoe UI", Roboto, "Noto Sans", "Liberation Sans", system-ui, sans-serif';
const STYLES = '400 12pt,700 30pt,650 17pt,650 22pt,400 11pt,600 11pt,650 13.5pt,700 12pt';

/** The runtime's bytes come in first. */
const BEGINS_AFTER_MS = 30;

/** Goes in front of the page runtime, and stays in no page. It takes one font at a time, and ends once the page is being read. */
export const FONTS_AHEAD = `<script>(function (styles) {
  document.currentScript.remove();
  function find() {
    if (!styles.length || document.body) return;
    var ruler = new OffscreenCanvas(1, 1).getContext('2d');
    ruler.font = styles.shift() + ' ${DOCUMENT_FONT}';
    ruler.measureText('a');
    setTimeout(find);
  }
  setTimeout(find, ${BEGINS_AFTER_MS});
})('${STYLES}'.split(','));</script>`;
