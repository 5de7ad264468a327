// The pages of the public feed: what people have published for everybody and want to be found. They are read from the
// published copies, so that nothing shows that is only being written.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { posix } from 'node:path';
import { pageName } from '#shared/exports/export-name.ts';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import type { FeedCategory, FeedItem } from '#shared/service/feed.ts';
import { withEvenSigns } from '#shared/text/even-signs.ts';
import { fold } from '#shared/text/fold.ts';
import { pageText } from '../../desktop/main/local-api/reading/page-text.ts';
import type { People } from '../accounts/people.ts';
import { isTakenDown, mainPageOf } from '../publishing/main-page.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { addressOf } from '../publishing/publishing-area.ts';
import { asStrangersSee } from '../publishing/seen-by-strangers.ts';
import type { Site } from '../publishing/site.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface ListedPage {
  workspace: Workspace;
  site: Site;
  /** The page that a visitor sees first, by its path below the workspace. */
  rel: string;
  /** Of its content. */
  hash: string;
  slug: string;
  publicId: string;
  title: string;
  author: FeedItem['author'];
}

/** As it is looked for: "what's on" finds “What’s on”. */
const asTyped = (text: string): string => fold(withEvenSigns(text));

export function listedPages(workspaces: readonly Workspace[], people: People): ListedPage[] {
  const found = workspaces.flatMap((workspace) =>
    sitesOf(workspace)
      .inFeed()
      .flatMap((site) => listed(workspace, site, people) ?? []),
  );
  return found.sort((a, b) => orderOf(b).localeCompare(orderOf(a)));
}

/** Newest first. It also says where a further part of the list begins. */
export function orderOf({ site, slug }: ListedPage): string {
  return `${site.firstPublishedAt ?? site.publishedAt}~${slug}`;
}

/** A name for all that its visitors see: another picture on the page makes it another one. */
export function lookOf({ rel, site }: ListedPage): string {
  const shown = [rel, [...site.files].sort(), [...site.media].sort()];
  return createHash('sha256').update(JSON.stringify(shown)).digest('hex');
}

/** Where its picture is. */
export function pictureOf(page: ListedPage): string {
  return `/api/v1/feed/${page.slug}/picture?v=${lookOf(page).slice(0, 12)}`;
}

/** Where a stranger opens it. */
export function addressOfPage({ workspace, site, rel }: ListedPage, request: Request): string {
  return addressOf({ workspace, request }, null, site.file === null ? site.folder : rel);
}

/** Those in the visitor's language; all of them when there are none. */
export async function inLanguage(pages: readonly ListedPage[], lang?: string): Promise<ListedPage[]> {
  if (!lang) return [...pages];
  const wanted = baseLanguage(lang);
  const contents = await Promise.all(pages.map(contentOf));
  const own = pages.filter((_, index) => contents[index]!.lang === wanted);
  return own.length > 0 ? own : [...pages];
}

/** Those that are called so come first. */
export async function matching(pages: readonly ListedPage[], words: string): Promise<ListedPage[]> {
  const wanted = asTyped(words).split(/\s+/).filter(Boolean);
  if (wanted.length === 0) return [...pages];
  const contents = await Promise.all(pages.map(contentOf));
  const found = pages.filter(({ title, author }, index) => {
    const text = `${asTyped(`${title} ${author.displayName}`)} ${contents[index]!.text}`;
    return wanted.every((word) => text.includes(word));
  });
  const isNamed = ({ title }: ListedPage) => wanted.every((word) => asTyped(title).includes(word));
  return [...found.filter(isNamed), ...found.filter((page) => !isNamed(page))];
}

export function categoriesOf(pages: readonly ListedPage[]): FeedCategory[] {
  const counts = new Map<string, number>();
  for (const { site } of pages) {
    const category = site.feed?.category;
    if (category) counts.set(category, (counts.get(category) ?? 0) + 1);
  }
  const entries = [...counts].map(([category, count]) => ({ category, count }));
  return entries.sort((a, b) => b.count - a.count || a.category.localeCompare(b.category));
}

function listed(workspace: Workspace, site: Site, people: People): ListedPage | null {
  const own = [...site.files.keys()].filter((name) => isHtmlName(name) && !name.startsWith('../')).sort();
  const name = site.file ?? mainPageOf(own) ?? own[0];
  const hash = name && site.files.get(name);
  if (!hash) return null;
  const rel = posix.join(site.folder, name);
  if (isTakenDown(workspace, rel)) return null;
  const owner = Object.keys(workspace.roles).find((id) => workspace.roles[id] === 'OWNER');
  const person = people.find('id', site.by) ?? people.find('id', owner);
  return {
    workspace,
    site,
    rel,
    hash,
    slug: site.feed?.slug ?? slugOf(site),
    publicId: pageIdOf(workspace.store.keyOf(rel)),
    title: site.file === null ? leafOf(site.folder) : pageName(rel),
    author: { id: person?.id ?? '', displayName: person?.displayName ?? workspace.name, avatarUrl: null },
  };
}

/** It stays when the page moves. The token itself opens the page once it is unlisted, so it isn't shown. */
function slugOf({ token }: Site): string {
  return createHash('sha256').update(`feed ${token}`).digest('hex').slice(0, 16);
}

interface Content {
  lang: string;
  /** Folded. */
  text: string;
}

const contents = new Map<string, Promise<Content>>();
const MOST_TEXT = 20_000;

function contentOf({ workspace, rel, hash }: ListedPage): Promise<Content> {
  const known = contents.get(hash);
  if (known) return known;
  const reading = readContent(sitesOf(workspace).find(rel, null)?.path);
  contents.set(hash, reading);
  return reading;
}

async function readContent(path: string | undefined): Promise<Content> {
  const html = path ? asStrangersSee(await readFile(path, 'utf8').catch(() => '')) : '';
  const lang = /<html\b[^<>]*\slang\s*=\s*["']?([\w-]+)/i.exec(html)?.[1] ?? 'en';
  return { lang: baseLanguage(lang), text: asTyped(pageText(html, MOST_TEXT)) };
}

function baseLanguage(lang: string): string {
  return lang.toLowerCase().split(/[-_]/)[0]!;
}
