// The type of the surfaces on which Vyr's work streams in: one large, narrow-waisted face for headlines, whose last word
// leans. The styles are a text, because such surfaces bring them along into whatever page they are drawn on.
import { FONT_SERVICE } from '../../settings.ts';

export const STREAM_FONTS_HREF = `${FONT_SERVICE}/css2?family=Instrument+Sans:wdth,wght@75..100,400..700&display=swap`;

/** Asks for the faces before the first surface draws. Text shows in its fallback until they are here. */
export function warmStreamFonts(): void {
  if (typeof document === 'undefined') return;
  try {
    if (document.getElementById(LINK_ID)) {
      warmFaces();
      return;
    }
    const link = document.createElement('link');
    link.id = LINK_ID;
    link.rel = 'stylesheet';
    link.href = STREAM_FONTS_HREF;
    link.addEventListener('load', warmFaces);
    document.head.append(link);
  } catch {
    // As above.
  }
}

/** A headline in two: the words that come first, with the blank after them, and the last one, which leans. */
export function splitEmphasis(text: string): { lead: string; accent: string } {
  const words = text.trim();
  const end = words.lastIndexOf(' ') + 1;
  return end > 0 ? { lead: words.slice(0, end), accent: words.slice(end) } : { lead: words, accent: '' };
}

export type DisplayFace = 'stream' | 'system';

/** Which face headlines have in a language: the system's own wherever the stream face lacks letters or marks. */
export function displayFaceMode(locale: string): DisplayFace {
  return WITHOUT_STREAM_FACE.has(locale) ? 'system' : 'stream';
}

export const STREAM_THEME_CSS = `
.gss-root {
  --gss-face: "Instrument Sans", var(--ds-font, system-ui), sans-serif;
  color: var(--ds-ink, #1c2321);
  font: 400 15px/1.5 var(--gss-face);
}
.gss-root[data-display="system"] { --gss-face: var(--ds-font, system-ui), sans-serif; }
.gss-head {
  margin: 0;
  font-size: clamp(28px, 5vw, 48px);
  font-weight: 620;
  font-stretch: 84%;
  line-height: 1.08;
  letter-spacing: -0.02em;
  text-wrap: balance;
}
.gss-root[data-display="system"] .gss-head { font-weight: 600; line-height: 1.3; letter-spacing: 0; }
.gss-word { display: inline-block; animation: gss-word 420ms cubic-bezier(0.2, 0.7, 0.2, 1) backwards; }
.gss-accent { font-style: italic; color: var(--ds-accent, #0c716b); }
.gss-root[data-display="system"] .gss-accent { font-style: normal; }
@keyframes gss-word { from { opacity: 0; transform: translateY(0.35em); } }
@media (prefers-reduced-motion: reduce) { .gss-word { animation: none; } }
`;

const LINK_ID = 'gs-fonts';
const FACES = ['620 48px', '400 15px', '500 15px', '600 15px'];

const WITHOUT_STREAM_FACE = new Set('zh zh-tw yue ja ko ar he ur hi mr bn ta te ru bg el vi'.split(' '));

function warmFaces(): void {
  for (const face of FACES) document.fonts?.load(`${face} "Instrument Sans"`).catch(() => {});
}
