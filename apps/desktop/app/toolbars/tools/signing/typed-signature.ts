// A typed name, drawn like a signature.
import { SIGN_H, SIGN_W } from '#shared/documents/signature-line.ts';

/** It ships with the program. */
export const SCRIPT_FONT = 'Caveat';
const FACES = `"${SCRIPT_FONT}", "Segoe Script", "Snell Roundhand", "Brush Script MT", cursive`;

export async function renderTypedSignature(name: string): Promise<string> {
  // A canvas doesn't wait for a font, so it is loaded first. If that fails, the next face in
  // `FACES` is used.
  await document.fonts.load(`600 92px "${SCRIPT_FONT}"`).catch(() => {});
  const canvas = document.createElement('canvas');
  canvas.width = 2 * SIGN_W;
  canvas.height = 2 * SIGN_H;
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('no canvas');
  let size = 132;
  const setFont = () => {
    pen.font = `600 ${size}px ${FACES}`;
  };
  // Shrinks from 132 in steps of 6 until the name fits. The last step goes from 42 to 36, so a
  // very long name may still run over the edge.
  for (setFont(); size > 40 && pen.measureText(name).width > canvas.width - 40; setFont()) size -= 6;
  pen.fillStyle = '#111113';
  pen.textBaseline = 'alphabetic';
  pen.fillText(name, 16, canvas.height - 40);
  return canvas.toDataURL('image/png');
}
