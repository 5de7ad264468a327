// Chooses a few designs from a list in which the best come first, so that they differ: another manner of speaking, another look.
import type { DesignKit } from '#shared/service/designs.ts';

export interface DirectionOptions {
  count?: number;
  /** Slugs that are left out. */
  exclude?: ReadonlySet<string>;
  /** Takes the first ones as they come. */
  inRankOrder?: boolean;
}

export function pickDirections(ranked: readonly DesignKit[], options: DirectionOptions = {}): DesignKit[] {
  const { count = 3, exclude, inRankOrder = false } = options;
  const kits = exclude ? ranked.filter(({ slug }) => !exclude.has(slug)) : ranked;
  if (inRankOrder || kits.length <= count) return kits.slice(0, count);
  const [first] = kits as [DesignKit];
  const chosen = [first];
  const take = (...tests: Test[]) => {
    const free = kits.filter((kit) => !chosen.includes(kit));
    const found = tests.map((test) => free.find(test)).find(Boolean) ?? free[0];
    if (found) chosen.push(found);
  };
  const suits: Test = ({ audience }) => !first.audience || audience === first.audience;
  const newName: Test = ({ displayName }) => chosen.every((kit) => kit.displayName !== displayName);
  const newLook: Test = ({ artDirection }) => chosen.every((kit) => kit.artDirection !== artDirection);
  const other =
    (facet: 'register' | 'mode' | 'artDirection'): Test =>
    (kit) =>
      kit[facet] !== first[facet];

  take(all(suits, other('register'), newName), all(other('register'), newName), other('register'), newName);
  if (count > 2) {
    const looks = [newLook, other('mode'), other('artDirection')];
    take(
      ...looks.map((look) => all(suits, look, newName)),
      all(suits, newName),
      ...looks.map((look) => all(look, newName)),
      newName,
    );
  }
  while (chosen.length < count) take();
  return chosen.slice(0, count);
}

type Test = (kit: DesignKit) => boolean;

function all(...tests: Test[]): Test {
  return (kit) => tests.every((test) => test(kit));
}
