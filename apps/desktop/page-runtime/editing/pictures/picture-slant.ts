/** How a picture lies on the screen: it may be turned and mirrored, by itself or with the frame in which it stands. */
export interface PictureSlant {
  /** The transform of whatever is to lie on the picture. */
  transform: string;
  /** A way on the screen, measured along the picture's edges. */
  along(dx: number, dy: number): [x: number, y: number];
  /** Where an element that lies as the picture does would stand upright, around the same middle. */
  upright(el: HTMLElement): DOMRect;
}

export function slantOf(picture: Element): PictureSlant {
  let drawn = new DOMMatrix();
  for (let el: Element | null = picture; el; el = el.parentElement) drawn = ownTransform(el).multiply(drawn);
  const [across, down] = [Math.hypot(drawn.a, drawn.b) || 1, Math.hypot(drawn.c, drawn.d) || 1];
  const [a, b, c, d] = [drawn.a / across, drawn.b / across, drawn.c / down, drawn.d / down];
  const isTurned = Math.abs(b) > 0.0001;
  return {
    transform: isTurned || a < 0 || d < 0 ? `matrix(${[a, b, c, d].map(tidy).join(', ')}, 0, 0)` : '',
    along: (dx, dy) => [a * dx + b * dy, c * dx + d * dy],
    upright(el) {
      const rect = el.getBoundingClientRect();
      const { offsetWidth, offsetHeight } = el;
      const covered = Math.abs(a) * offsetWidth + Math.abs(c) * offsetHeight;
      if (!isTurned || !covered) return rect;
      const scale = rect.width / covered;
      const [width, height] = [offsetWidth * scale, offsetHeight * scale];
      const [x, y] = [rect.x + (rect.width - width) / 2, rect.y + (rect.height - height) / 2];
      return new DOMRect(x, y, width, height);
    },
  };
}

function ownTransform(el: Element): DOMMatrix {
  const { transform, rotate, scale } = getComputedStyle(el);
  const turn = /^-?[\d.]+deg$/.test(rotate) ? Number.parseFloat(rotate) : 0;
  const [across = 1, down = across] = scale === 'none' ? [] : scale.split(' ').map(Number);
  return new DOMMatrix().rotate(turn).scale(across, down).multiply(new DOMMatrix(transform));
}

function tidy(share: number): number {
  return Number(share.toFixed(6));
}
