// The pictures that the demo finds by what they show.
import { beach, gym, lake, picnic, restaurant, run } from './scenes.ts';
import { seedOf } from './seeded.ts';
import { code, layout, web } from './windows.ts';

type Draw = (seed: number, atS?: number) => string;

const PICTURES: Readonly<Record<string, Draw>> = {
  'v-picnic': (seed) => picnic(seed, 9),
  'v-picnic2': (seed) => picnic(seed, 6, '#d94848'),
  'v-lake1': (seed) => lake(seed, 4),
  'v-lake2': (seed) => lake(seed, 3),
  'v-beach': (seed) => beach(seed, 5),
  'v-beach2': (seed) => beach(seed, 4),
  'v-dinner': (seed) => restaurant(seed, 4),
  'v-gym1': gym,
  'v-gym2': gym,
  'v-gymp': gym,
  'v-gymp2': gym,
  'v-run': (seed) => run(seed),
  's-cad1': layout,
  's-cad2': layout,
  's-cad3': layout,
  's-code1': code,
  's-code2': code,
  's-web1': web,
  's-web2': web,
};

/** Its address; null for a ref that it doesn't know. Films have another picture at each moment. */
export function mockVisualThumb(ref: string, atS?: number): string | null {
  return Object.hasOwn(PICTURES, ref) ? PICTURES[ref]!(seedOf(ref), atS) : null;
}
