// The typeface of documents comes while the browser compiles the page runtime, which holds up the page itself. The first lines are
// laid out in it at once: they neither stay empty until it is here nor move when it comes.

export const DOCUMENT_FACE = '/static/fonts/inter-latin-wght-normal.woff2';

/** The runtime's bytes come in first. */
const BEGINS_AFTER_MS = 30;

/**
 * Goes in front of the page runtime, and stays in no page. For letters that the typeface keeps in other files, the browser has a font of
 * the system ready in each weight. It takes as long to find these as to lay out the lines, so they are asked for here, one at a time.
 */
export const FONTS_AHEAD = `<script>(function (face, weights) {
  document.currentScript.remove();
  face.load().catch(function () {});
  addEventListener('load', function () { face = null; }, { once: true });
  function find() {
    if (!weights.length || document.body) return;
    var ruler = new OffscreenCanvas(1, 1).getContext('2d');
    ruler.font = weights.shift() + ' 12pt "sans-serif", system-ui';
    ruler.measureText('a');
    setTimeout(find);
  }
  setTimeout(find, ${BEGINS_AFTER_MS});
})(new FontFace('Inter', 'url(${DOCUMENT_FACE})'), [400, 700, 650, 600]);</script>`;
