// Words on a picture. They are sized in the pixels of the finished picture and scaled to the drawing, so a preview
// shows them in the same proportion.
import type { PictureSize, TextLabel } from '#shared/service/image-routes.ts';

export const LABEL_FONT_STACK = '"Helvetica Neue", Arial, "Liberation Sans", "Noto Sans", sans-serif';
/** The pill's room around its text, in font sizes. */
const PILL_PAD_X = 0.6;
const PILL_PAD_Y = 0.35;

export interface LabelColors {
  text: string;
  fill: string | null;
  halo: string | null;
}

export function textColors(style: TextLabel['style'], color: TextLabel['color']): LabelColors {
  const isWhite = color === 'white';
  if (style === 'pill') return { text: isWhite ? TONES.ink : TONES.white, fill: TONES[color], halo: null };
  return { text: TONES[color], fill: null, halo: isWhite ? 'rgba(17,17,19,0.55)' : 'rgba(255,255,255,0.85)' };
}

/** The font size in the pixels of a finished picture of that width. */
export function labelPx(label: TextLabel, outputWidth: number): number {
  return label.size * outputWidth;
}

export function drawTextLayers(
  context: CanvasRenderingContext2D,
  labels: readonly TextLabel[],
  width: number,
  height: number,
  outputWidth = width,
): void {
  const scale = width / Math.max(1, outputWidth);
  for (const label of labels.filter(({ text }) => text.trim())) {
    const px = labelPx(label, outputWidth) * scale;
    const { text, fill, halo } = textColors(label.style, label.color);
    const [x, y] = [label.x * width, label.y * height];
    context.save();
    const ink = measureLabel(context, label, px);
    if (fill) {
      const pill = pillAround(ink, px);
      context.fillStyle = fill;
      context.beginPath();
      context.roundRect(x - pill.width / 2, y - pill.height / 2, pill.width, pill.height, pill.height / 2);
      context.fill();
    } else if (halo) {
      context.shadowColor = halo;
      context.shadowBlur = 2 * haloSigma(px / Math.max(scale, 0.000001)) * scale;
    }
    context.fillStyle = text;
    context.fillText(label.text, x - ink.width / 2 + ink.left, y + (ink.ascent - ink.descent) / 2);
    context.restore();
  }
}

/** The room that a label takes on a drawing of that width, with or without its pill. */
export function labelBox(context: CanvasRenderingContext2D, label: TextLabel, width: number): PictureSize {
  const px = labelPx(label, width);
  return pillAround(measureLabel(context, label, px), px);
}

const TONES = { ink: '#111113', blue: '#1676c4', white: '#ffffff' };

interface Ink {
  left: number;
  width: number;
  ascent: number;
  descent: number;
}

/** Leaves the context set to the label's font. */
function measureLabel(context: CanvasRenderingContext2D, { text }: TextLabel, px: number): Ink {
  context.font = `700 ${px}px ${LABEL_FONT_STACK}`;
  context.textAlign = 'left';
  context.textBaseline = 'alphabetic';
  const measured = context.measureText(text);
  const left = measured.actualBoundingBoxLeft ?? 0;
  return {
    left,
    width: (measured.actualBoundingBoxRight ?? measured.width) + left,
    ascent: measured.actualBoundingBoxAscent ?? 0.75 * px,
    descent: measured.actualBoundingBoxDescent ?? 0.2 * px,
  };
}

function pillAround(ink: Ink, px: number): PictureSize {
  return { width: ink.width + 2 * PILL_PAD_X * px, height: px + 2 * PILL_PAD_Y * px };
}

function haloSigma(px: number): number {
  return Math.max(1, px * 0.09);
}
