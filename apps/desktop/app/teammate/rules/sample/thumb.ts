import { hash } from './corpus.ts';

/** A small landscape of the file's own, as a data address. */
export function fakeThumb(fileId: string): string {
  const seed = hash(fileId);
  const hue = seed % 360;
  const colour = (turn: number, rest: string) => `hsl(${(hue + turn) % 360},${rest})`;
  const x = 20 + ((seed >>> 9) % 60);
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 44" preserveAspectRatio="xMidYMid slice">
<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${colour(0, '55%,82%')}"/><stop offset="1" stop-color="${colour(40, '45%,90%')}"/></linearGradient></defs>
<rect width="120" height="44" fill="url(#s)"/><circle cx="${x}" cy="14" r="6" fill="${colour(180, '70%,92%')}"/>
<path d="M0 32Q30 18 62 30T120 26V44H0Z" fill="${colour(150, '30%,62%')}"/><path d="M0 38Q36 26 70 37T120 34V44H0Z" fill="${colour(160, '28%,48%')}"/></svg>`;
  return `data:image/svg+xml;utf8,${encodeURIComponent(drawing)}`;
}
