// A program's icon for the demo.

const SIDE = 96;

/** The address of a PNG picture. */
export function mockIcon(background: string, glyph: string): string {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = SIDE;
  const pen = canvas.getContext('2d');
  if (pen) {
    pen.fillStyle = background;
    pen.beginPath();
    pen.roundRect(8, 8, 80, 80, 18);
    pen.fill();
    pen.fillStyle = '#fff';
    pen.font = '600 40px sans-serif';
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    pen.fillText(glyph, 48, 50);
  }
  return canvas.toDataURL('image/png');
}
