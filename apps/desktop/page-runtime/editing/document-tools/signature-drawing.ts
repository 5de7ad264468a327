/** How signature lines look while a document is edited, and how a new signature is drawn into its line. */
import { SIGNATURE_ATTR, SIGNATURE_MARK_ATTR, SIGNED_ATTRS } from '#shared/documents/signature-line.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';

/** Only in the editor: an unsigned line says what a click does. */
export function signatureEditorCss(hint: string): string {
  const line = `figure[${SIGNATURE_ATTR}]`;
  const mark = `> [${SIGNATURE_MARK_ATTR}]`;
  const unsigned = `${line}:not([${SIGNED_ATTRS.id}])`;
  const text = hint.replace(/["\\]/g, '\\$&').replace(/\s+/g, ' ');
  return `
${line} { cursor: pointer; }
${line} ${mark} { position: relative; transition: border-color 0.18s; }
${line}:hover ${mark} { border-bottom-color: #111113 !important; }
${unsigned} ${mark}::after {
  content: "${text}";
  position: absolute;
  left: 6px;
  bottom: 10px;
  color: rgba(0, 0, 0, .42);
  font: 500 13px / 1 system-ui, sans-serif;
}
${unsigned}:hover ${mark}::after { color: rgba(0, 0, 0, .7); }
@media print { ${unsigned} ${mark}::after { content: none; } }`;
}

/** Draws the mark as it was written, or uncovers it, and brings in the name below. */
export function playSignature(block: Element): void {
  if (prefersReducedMotion()) return;
  const mark = block.querySelector(`[${SIGNATURE_MARK_ATTR}]`);
  const paths = [...(mark?.querySelectorAll('path') ?? [])];
  if (paths.length) drawPaths(paths);
  else {
    mark?.firstElementChild?.animate([{ clipPath: 'inset(0 100% 0 0)' }, { clipPath: 'inset(0)' }], {
      duration: 900,
      easing: PEN,
    });
  }
  block.querySelector('figcaption')?.animate(
    [
      { opacity: 0, transform: 'translateY(4px)' },
      { opacity: 1, transform: 'none' },
    ],
    { duration: 320, delay: 380, easing: 'cubic-bezier(.2,.7,.2,1)', fill: 'backwards' },
  );
}

/** How long the pen takes for a drawing of this length. */
export function drawingTime(length: number): number {
  return Math.min(1600, Math.max(700, length * 0.9));
}

const PEN = 'cubic-bezier(.35,.1,.35,1)';
const BETWEEN_PATHS_MS = 40;

function drawPaths(paths: readonly SVGPathElement[]): void {
  const lengths = paths.map(lengthOf);
  const total = lengths.reduce((sum, length) => sum + length, 0) || 1;
  let delay = 0;
  for (const [i, path] of paths.entries()) {
    const length = lengths[i]!;
    const duration = (drawingTime(total) * length) / total;
    path.animate(
      [
        { strokeDasharray: `${length}`, strokeDashoffset: `${length}` },
        { strokeDasharray: `${length}`, strokeDashoffset: '0' },
      ],
      { duration, delay, easing: PEN, fill: 'backwards' },
    );
    delay += duration + BETWEEN_PATHS_MS;
  }
}

function lengthOf(path: SVGPathElement): number {
  try {
    return path.getTotalLength();
  } catch {
    return 0;
  }
}
