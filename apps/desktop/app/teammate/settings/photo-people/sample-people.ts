// A family that was found in nobody's photos, with drawn faces: for /__kit, tests and whoever only tries the program.
import type { PeopleView, PhotoPeopleBridge, PhotoPerson } from './photo-people-bridge.ts';

/**
 * `facesOf('theo', 2)` gives the files theo-0 and theo-1, each with its face at 0. `drawnFace`
 * splits at the hyphen again, so an id must not contain one.
 */
const facesOf = (id: string, count: number) =>
  Array.from({ length: count }, (_, at) => ({ fileRef: `${id}-${at}`, face: 0 }));

/**
 * Has each case that the pages tell apart: the person themself without a name, two people with
 * names, and somebody unnamed.
 */
const FAMILY: readonly PhotoPerson[] = [
  { id: 'me', names: [], self: true, faces: facesOf('me', 9) },
  { id: 'mira', names: ['Mira'], self: false, faces: facesOf('mira', 14) },
  { id: 'theo', names: ['Theo'], self: false, faces: facesOf('theo', 6) },
  { id: 'unknown', names: [], self: false, faces: facesOf('unknown', 4) },
];

export function samplePeople(first: Partial<PeopleView> = {}): PhotoPeopleBridge {
  let view: PeopleView = { state: 'on', stored: true, people: FAMILY, ...first };
  // The whole view as it was before each taking, by token.
  const before = new Map<string, PeopleView>();
  const hearers = new Set<() => void>();
  const change = (news: Partial<PeopleView>): void => {
    // Makes a new view and leaves the old one as it was. The views kept for undo rely on that.
    view = { ...view, ...news };
    // Goes through a copy, so a hearer that leaves or joins during the round doesn't change who is
    // called.
    for (const hear of [...hearers]) hear();
  };
  return {
    view: async () => view,
    onChange(hear) {
      hearers.add(hear);
      return () => void hearers.delete(hear);
    },
    crop: async (fileRef) => drawnFace(fileRef),
    // After `turnOff` the people are still in the view and come back with their new names. After
    // `eraseAll` the list is empty, and the family starts afresh.
    turnOn: async () =>
      change({ state: 'on', stored: true, people: view.people.length ? view.people : FAMILY }),
    // `stored` and `people` stay as they are, which is what sets this apart from erasing.
    turnOff: async () => change({ state: 'off' }),
    // An empty name takes the name away and leaves `names` empty.
    rename: async (id, name) =>
      change({
        people: view.people.map((one) => (one.id === id ? { ...one, names: name ? [name] : [] } : one)),
      }),
    eraseAll: async () => change({ state: 'off', stored: false, people: [] }),
    async notThis(faces, personId) {
      // The size before the entry is added gives '0', then '1'. Entries are never deleted, so no
      // token comes twice.
      const token = String(before.size);
      before.set(token, view);
      // The file is enough to know a face by, since each sample file has one.
      const gone = new Set(faces.map(({ fileRef }) => fileRef));
      const left = view.people.map((one) =>
        one.id === personId ? { ...one, faces: one.faces.filter(({ fileRef }) => !gone.has(fileRef)) } : one,
      );
      // Whoever has no faces left goes from the list altogether, and so their page can close.
      change({ people: left.filter(({ faces: { length } }) => length > 0) });
      return { undo: token };
    },
    // Puts the whole earlier view back, with later changes undone as well. An unknown token
    // changes nothing, though the hearers are still called.
    undo: async (token) => change(before.get(token) ?? {}),
  };
}

/** The same person has the same hair; each photo has its own light. */
function drawnFace(fileRef: string): string {
  const [id = '', at = '0'] = fileRef.split('-');
  // For 'me' the sum goes from 7 to 326 to 10207, which gives hue 127. The ground of me-0 is then
  // 267 and that of me-1 is 276.
  const hue = [...id].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 360;
  const ground = (hue + 140 + Number(at) * 9) % 360;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">
<rect width="96" height="96" fill="hsl(${ground} 35% 82%)"/>
<path d="M18 96c0-20 13-30 30-30s30 10 30 30z" fill="hsl(${ground} 40% 45%)"/>
<circle cx="48" cy="44" r="21" fill="hsl(28 45% ${62 + (hue % 18)}%)"/>
<path d="M26 44c-2-22 10-30 22-30s24 8 22 30c-6-14-14-17-22-17s-16 3-22 17z" fill="hsl(${hue} 35% 28%)"/>
<path d="M40 53q8 7 16 0" fill="none" stroke="hsl(10 40% 35%)" stroke-width="2.5" stroke-linecap="round"/>
<circle cx="40" cy="44" r="2.4"/><circle cx="56" cy="44" r="2.4"/></svg>`;
  // The drawing is full of percent signs, which an address would read as escapes if they weren't
  // encoded.
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}
