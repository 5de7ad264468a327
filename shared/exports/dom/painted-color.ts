// A computed colour as plain `rgb()`. Pages mix colours in other notations, and the browser gives them back as they are.

const known = new Map<string, string>();
let board: CanvasRenderingContext2D | null = null;

/** "rgb(r, g, b)" or "rgba(r, g, b, a)"; what can't be read stays as it was. */
export function paintedColor(css: string): string {
  if (!css || /^(?:rgba?\(|transparent$|#)/i.test(css)) return css;
  const before = known.get(css);
  if (before !== undefined) return before;
  const painted = paint(css);
  known.set(css, painted);
  return painted;
}

function paint(css: string): string {
  board ??= Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d', {
    willReadFrequently: true,
  });
  if (!board || !CSS.supports('color', css)) return css;
  board.clearRect(0, 0, 1, 1);
  board.fillStyle = css;
  board.fillRect(0, 0, 1, 1);
  const [r, g, b, a] = board.getImageData(0, 0, 1, 1).data as unknown as [number, number, number, number];
  return a === 255 ? `rgb(${r}, ${g}, ${b})` : `rgba(${r}, ${g}, ${b}, ${Number((a / 255).toFixed(3))})`;
}
