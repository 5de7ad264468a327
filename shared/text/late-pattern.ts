/** A pattern for the letters of all scripts takes a while to make, and a page that opens needs none: it is made at its first use. */
export function latePattern(source: string, flags = 'u'): () => RegExp {
  let made: RegExp | undefined;
  return () => {
    made ??= new RegExp(source, flags);
    return made;
  };
}
