// What a service has one of, although several of its areas work with it: two that keep the same file would write over each
// other.

/** The first who asks for a world's makes it. */
export function oneForEach<Owner extends object, Thing>(
  make: (owner: Owner) => Thing,
): (owner: Owner) => Thing {
  const made = new WeakMap<Owner, { thing: Thing }>();
  return (owner) => {
    const known = made.get(owner) ?? { thing: make(owner) };
    made.set(owner, known);
    return known.thing;
  };
}
