// Finds the route of a request among those of all areas.
import type { Route, Routes } from './area.ts';

export interface FoundRoute {
  route: Route;
  /** What the path's names stand for, still encoded; "*" is the rest. */
  params: Record<string, string>;
}

/** Fails when two tables answer the same requests. */
export function routeFinder(tables: readonly Routes[]): (method: string, path: string) => FoundRoute | null {
  const entries = tables.flatMap((table) => Object.entries(table).map(entryOf)).sort(byCloseness);
  const taken = new Set<string>();
  for (const { key } of entries) {
    if (taken.has(key)) throw new Error(`Two areas answer ${key}`);
    taken.add(key);
  }
  return (method, path) => {
    for (const entry of entries) {
      const match = entry.method === '*' || entry.method === method ? entry.pattern.exec(path) : null;
      if (match)
        return {
          route: entry.route,
          params: Object.fromEntries(entry.names.map((name, at) => [name, match[at + 1] ?? ''])),
        };
    }
    return null;
  };
}

type Entry = ReturnType<typeof entryOf>;

function entryOf([text, route]: [string, Route]) {
  const [method = '', path = ''] = text.split(' ');
  const segments = path.split('/').slice(1);
  const pattern = segments.map((segment) => {
    if (segment === '*') return '(?:/(.*))?';
    const [word = '', name] = segment.split(':');
    return `/${RegExp.escape(word)}${name ? '([^/]+)' : ''}`;
  });
  return {
    method,
    route,
    key: `${method} ${path.replace(/:\w+/g, ':')}`,
    names: segments.filter((segment) => /[:*]/.test(segment)).map((segment) => segment.replace(/^.*:/, '')),
    pattern: new RegExp(`^${pattern.join('')}$`),
    /** A word before a name before a star, in each segment: "002" is "/pages/resolve/*". */
    closeness: segments.map((segment) => ':*'.indexOf(segment[0] ?? ' ') + 1).join(''),
  };
}

function byCloseness(a: Entry, b: Entry): number {
  if (a.closeness !== b.closeness) return a.closeness < b.closeness ? -1 : 1;
  return Number(a.method === '*') - Number(b.method === '*');
}
