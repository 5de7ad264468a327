// What visitors have done in the public feed, and what the staff have decided about it. It is kept in one file.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { Person } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import type { ListedPage } from './listed-pages.ts';

/** Somebody who looks at the feed: by their account, or else by what their browser calls itself. */
export interface Looker {
  person: Person | null;
  anonId: string | null;
}

/** By a person, or by somebody without an account. */
interface Like {
  person?: string;
  anonId?: string;
}

export interface PageReport {
  id: string;
  slug: string;
  /** Its path with the workspace's address: it is found by that once its author has taken it down. */
  page?: string;
  reason: string;
  text: string;
  /** What the page said then. */
  pageText?: string;
  person: string | null;
  at: string;
}

interface Kept {
  /** By a page's slug. */
  likes: Record<string, Like[]>;
  reports: PageReport[];
  /** The slugs of the curated list, in its order; as the samples have it while nobody has chosen. */
  curated?: string[];
  galleryDisabled?: boolean;
}

const ANON_ID = /^[A-Za-z\d-]{8,64}$/;
/** Whoever reports one page over and over pushes out nothing that others have said of theirs. */
const MOST_OF_A_PAGE = 50;

export class KeptFeed {
  readonly #path: string;
  readonly #kept: Kept;
  readonly #onReport: () => void;

  constructor(folder: string, onReport: () => void) {
    this.#onReport = onReport;
    this.#path = join(folder, 'feed.json');
    this.#kept = { likes: {}, reports: [], ...readKept<Partial<Kept>>(this.#path) };
    // Those from before they had one.
    this.#kept.reports = this.#kept.reports.map((report) => ({ ...report, id: report.id ?? report.at }));
  }

  get isOff(): boolean {
    return this.#kept.galleryDisabled === true;
  }

  setOff(isOff: boolean): void {
    this.#kept.galleryDisabled = isOff;
    this.#keep();
  }

  /** The newest comes last. */
  get reports(): readonly PageReport[] {
    return this.#kept.reports;
  }

  curated(pages: readonly ListedPage[]): ListedPage[] {
    const { curated } = this.#kept;
    if (!curated) return pages.filter(({ site }) => site.feed?.isCurated);
    return curated.flatMap((slug) => pages.find((page) => page.slug === slug) ?? []);
  }

  /** Those of the list, also of pages that nobody finds at the moment. */
  curatedSlugs(pages: readonly ListedPage[]): readonly string[] {
    return this.#kept.curated ?? this.curated(pages).map(({ slug }) => slug);
  }

  /** By the slugs of the pages, in their order. */
  setCurated(slugs: readonly string[]): void {
    this.#kept.curated = [...slugs];
    this.#keep();
  }

  likesOf(page: ListedPage, looker: Looker): { liked: boolean; likeCount: number } {
    const likes = this.#likes(page);
    return { liked: likes.some((like) => isFrom(like, looker)), likeCount: likes.length };
  }

  /** Likes it, or takes that back. Null for somebody who can't be told apart from others. */
  toggleLike(page: ListedPage, { person, anonId }: Looker): { liked: boolean; likeCount: number } | null {
    const looker = { person, anonId: anonId && ANON_ID.test(anonId) ? anonId : null };
    if (!looker.person && !looker.anonId) return null;
    const likes = this.#likes(page);
    const others = likes.filter((like) => !isFrom(like, looker));
    const own: Like = looker.person ? { person: looker.person.id } : { anonId: looker.anonId! };
    const next = others.length < likes.length ? others : [...likes, own];
    this.#kept.likes = { ...this.#kept.likes, [page.slug]: next };
    this.#keep();
    return this.likesOf(page, looker);
  }

  report(report: Omit<PageReport, 'id'>): void {
    const all = [...this.#kept.reports, { id: randomUUID(), ...report }];
    const tooMany = all.filter(({ slug }) => slug === report.slug).slice(0, -MOST_OF_A_PAGE);
    this.#kept.reports = all.filter((one) => !tooMany.includes(one));
    this.#keep();
    this.#onReport();
  }

  #likes({ slug, site }: ListedPage): readonly Like[] {
    const { likes } = this.#kept;
    if (Object.hasOwn(likes, slug)) return likes[slug]!;
    return (site.feed?.likedBy ?? []).map((person) => ({ person }));
  }

  #keep(): void {
    writeKept(this.#path, this.#kept);
  }
}

export const feedOf = oneForEach(
  (world: World) => new KeptFeed(world.options.folder, () => world.tellOperators('incident')),
);

/** What somebody liked before they had an account is theirs afterwards. */
function isFrom(like: Like, { person, anonId }: Looker): boolean {
  if (like.person !== undefined) return like.person === person?.id;
  return like.anonId === anonId;
}
