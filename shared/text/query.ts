// Changes some parameters of an address's query and leaves the others as they were written.

/** Null removes a parameter. The answer begins with "?", or is empty. */
export function withParams(query: string, values: Readonly<Record<string, string | null>>): string {
  const names = Object.keys(values).map(encodeURIComponent);
  const kept = query
    .replace(/^\?/, '')
    .split('&')
    .filter((pair) => pair && !names.includes(pair.split('=', 1)[0]!));
  const set = Object.values(values).flatMap((value, at) =>
    value === null ? [] : [`${names[at]}=${encodeURIComponent(value)}`],
  );
  const pairs = [...kept, ...set];
  return pairs.length > 0 ? `?${pairs.join('&')}` : '';
}
