// Who and what stands in the drawn scenes.
import { circle, path, rect } from './frames.ts';

const SKIN = ['#f3d0b0', '#e0ac82', '#c68a5e', '#93603c', '#5f3b25'];
const SHIRTS = ['#e2483d', '#3b6fd8', '#f2b632', '#2f9e6b', '#8e5bc4', '#f4f1ea', '#20415c'];
const HAIR = ['#1f1611', '#3b2a1e', '#6b4a2b', '#c69a5b'];

/** `x` and `y` are where the feet are. Their colours take the next three numbers of `random`. */
export function person(random: () => number, x: number, y: number, scale: number, isSeated = true): string {
  const [skin, shirt, hair] = [SKIN, SHIRTS, HAIR].map(
    (colours) => colours[Math.floor(random() * colours.length)]!,
  );
  const height = (isSeated ? 22 : 38) * scale;
  const radius = 7.5 * scale;
  const top = y - height;
  const parting = top - 8 * scale;
  return (
    rect(x - 8 * scale, top, 16 * scale, height, shirt!, `rx="${7 * scale}"`) +
    circle(x, top - 7 * scale, radius, skin!) +
    path(`M${x - radius} ${parting}a${radius} ${radius} 0 0 1 ${2 * radius} 0Z`, hair!)
  );
}

export function tree(x: number, y: number, scale: number, crown = '#2f6b3a'): string {
  return (
    rect(x - 3 * scale, y - 26 * scale, 6 * scale, 26 * scale, '#6b4a2b') +
    circle(x, y - 36 * scale, 20 * scale, crown) +
    circle(x - 12 * scale, y - 28 * scale, 13 * scale, crown) +
    circle(x + 13 * scale, y - 27 * scale, 12 * scale, crown)
  );
}
