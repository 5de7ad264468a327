// What a person can look up while they cite: a few old books by their title or writer, and any address. They stand in for a
// catalogue.

import type { KnownWork } from '#shared/service/doc-tools.ts';

const BOOKS: KnownWork[] = [
  book('Moby-Dick; or, The Whale', 'Herman', 'Melville', '1851', 'Harper & Brothers'),
  book('Walden; or, Life in the Woods', 'Henry David', 'Thoreau', '1854', 'Ticknor and Fields'),
  book('On the Origin of Species', 'Charles', 'Darwin', '1859', 'John Murray'),
  book('Middlemarch', 'George', 'Eliot', '1871', 'William Blackwood and Sons'),
];

/** Null for a work that nobody here knows. */
export function workFor(query: string): KnownWork | null {
  const asked = query.trim();
  if (/^https?:\/\//i.test(asked) && URL.canParse(asked)) {
    const { hostname, pathname } = new URL(asked);
    const container = hostname.replace(/^www\./, '');
    const last = pathname.split('/').filter(Boolean).at(-1) ?? '';
    const words = last.replace(/\.\w+$/, '').replace(/[-_]+/g, ' ');
    const title = words ? words[0]!.toUpperCase() + words.slice(1) : container;
    return { type: 'website', title, container, url: asked };
  }
  const words = asked.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];
  return (
    BOOKS.find(({ title, authors = [], year }) => {
      const about = [title, ...authors.map(({ first, last }) => `${first} ${last}`), year]
        .join(' ')
        .toLowerCase();
      return words.length > 0 && words.every((word) => about.includes(word));
    }) ?? null
  );
}

function book(title: string, first: string, last: string, year: string, publisher: string): KnownWork {
  return { type: 'book', title, authors: [{ first, last }], year, publisher };
}
