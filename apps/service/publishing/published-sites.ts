// What a workspace has on the web: folders as sites, and single pages. Each is a copy of the files as they were when they
// were published, so that nobody sees what is being written. The copies lie with the workspace and go where it goes.
import { randomBytes } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { PublishedFile, SiteSettings, SiteVisibility } from '#shared/service/publishing.ts';
import { isDiskFull } from '../../desktop/main/files/atomic-write.ts';
import { liesAround } from '../../desktop/main/private-share/lies-around.ts';
import { textOf } from '../../desktop/main/workspace/file-text.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { filesThere } from './files-there.ts';
import { FIRST_PAGES } from './main-page.ts';
import { at, comeBack, type FeedFacts, hasPages, isOn, names, rank, type Site, takeOut } from './site.ts';
import { type Hash, SiteCopies } from './site-copies.ts';
import { type TakesAlong, takenAlong } from './taken-along.ts';
import { pagesAfter, shownFrom, usedFiles } from './used-files.ts';

export interface PublishWish {
  visibility?: SiteVisibility;
  feedListed?: boolean;
  publishedAt?: string;
  by?: string;
  feed?: FeedFacts;
  /** What else its publisher has seen on the list, by the paths below the workspace. */
  along?: readonly string[];
}

export interface FoundFile {
  /** Its path below the workspace. */
  rel: string;
  path: string;
}

/** One for each workspace. */
export function sitesOf(workspace: Workspace): PublishedSites {
  const known = opened.get(workspace) ?? new PublishedSites(workspace.store.root, () => takenAlong(workspace));
  opened.set(workspace, known);
  return known;
}

const opened = new WeakMap<Workspace, PublishedSites>();

export class PublishedSites {
  readonly #root: string;
  /** The file that says what there is. The copies lie beside it. */
  readonly #list: string;
  readonly #copies: SiteCopies;
  readonly #takenAlong: () => TakesAlong;
  #sites: Site[];
  /** Those whose pages were all moved away. Nobody sees them until one comes back. */
  #empty: Site[];
  /** By the item's path below the workspace. */
  readonly #settings: Map<string, SiteSettings>;
  /** Where items have gone that people could see, by the paths under which they knew them. */
  readonly #gone: Map<string, string>;
  /** The tokens of what was on the web when it went into the trash, by the paths below the workspace. */
  #tokens: Map<string, string>;
  /**
   * What was taken off the web on its own, by the paths below the workspace, where the site around it has gone since. It stays off when
   * that is published again.
   */
  #off: Set<string>;
  /** In which copy a text was found last: a whole class sends its answers at once. */
  readonly #found = new Map<string, Promise<Hash | null>>();
  /** Changes run one after another. */
  #chain: Promise<unknown> = Promise.resolve();
  /** Whether anything was ever published here, or taken back. */
  readonly isNew: boolean;

  /** What `taken` makes tells whether a page may bring along a file from elsewhere that nobody has looked at. */
  constructor(root: string, taken: () => TakesAlong) {
    this.#root = root;
    this.#takenAlong = taken;
    const place = join(root, APP_DIR, 'published');
    this.#list = join(place, 'sites.json');
    this.#copies = new SiteCopies(root, place);
    const kept = readKept<Kept>(this.#list);
    this.isNew = kept === null;
    const sites = (kept?.sites ?? []).map((site) => ({
      ...site,
      files: new Map(site.files),
      media: new Map(site.media),
      away: new Map(site.away),
    }));
    this.#sites = sites.filter(hasPages);
    this.#empty = sites.filter((site) => !hasPages(site));
    this.#settings = new Map(kept?.settings ?? []);
    this.#gone = new Map(kept?.gone ?? []);
    this.#tokens = new Map(kept?.tokens ?? []);
    this.#off = new Set(kept?.off);
  }

  // What there is

  /** The site that shows a folder or a page: one for everybody before one for those who have its link. */
  siteOf(rel: string): Site | undefined {
    return this.#holding(rel).sort((a, b) => rank(a, rel) - rank(b, rel))[0];
  }

  /** The same for many items at once, as long as nothing is published: one by one, each is looked for among all sites. */
  sitesNow(): (rel: string) => Site | undefined {
    const closest = new Map<string, Site>();
    const hold = (site: Site, rel: string): void => {
      const held = closest.get(rel);
      if (held === site) return;
      if (!held || rank(site, rel) < rank(held, rel)) closest.set(rel, site);
    };
    for (const site of this.#sites) {
      const { folder, file, files, without } = site;
      hold(site, at(folder, file ?? ''));
      if (file !== null || !folder) continue;
      for (const name of files.keys()) {
        if (name.startsWith('../')) continue;
        hold(site, `${folder}/${name}`);
        for (let around = parentRel(name); around; around = parentRel(around))
          if (isHtmlName(name) || !isOff(around, without)) hold(site, `${folder}/${around}`);
      }
    }
    return (rel) => closest.get(rel);
  }

  /** Those that everybody can find, and whose people want them in the public feed. */
  inFeed(): Site[] {
    return this.#sites.filter(({ visibility, feedListed }) => visibility === 'public' && feedListed);
  }

  /** The folders that are published whole. */
  folders(): string[] {
    return this.#sites.filter(({ file }) => file === null).map(({ folder }) => folder);
  }

  /** Whether people see a page of an item, or would see something of it again, in its old folder or by their old link. */
  knows(rel: string): boolean {
    const isIn = (path: string) => isInside(path, rel);
    const known = [
      ...this.#empty.map(({ folder }) => folder),
      ...this.#all.flatMap(({ away }) => [...away.keys()]),
      ...this.#tokens.keys(),
      ...this.#off,
    ];
    return [...this.pages(), ...known].some(isIn);
  }

  /** The pages that everybody or somebody can see, by their paths below the workspace. */
  pages(): string[] {
    return [...this.visiblePages().keys()];
  }

  /** The same, with how each is found. */
  visiblePages(): Map<string, SiteVisibility> {
    const pages = new Map<string, SiteVisibility>();
    for (const { folder, files, visibility } of this.#sites) {
      for (const name of files.keys()) {
        const path = at(folder, name);
        if (isHtmlName(name) && pages.get(path) !== 'public') pages.set(path, visibility);
      }
    }
    return pages;
  }

  /** All that people can get who see an item, or will once it is published, by the paths below the workspace. */
  seenBeside(rel: string): string[] {
    const site = this.siteOf(rel);
    const sites = this.#seenWith(site?.visibility === 'unlisted' ? site.token : null);
    return sites.flatMap(({ folder, files }) => [...files.keys()].map((name) => at(folder, name)));
  }

  settingsOf(rel: string): SiteSettings {
    return this.#settings.get(rel) ?? { commentingEnabled: false, analyticsEnabled: true };
  }

  changeSettings(rel: string, change: Partial<SiteSettings>): void {
    this.#settings.set(rel, { ...this.settingsOf(rel), ...change });
    this.#keep();
  }

  /** Whether what is saved differs from what people see. */
  async hasChanged(site: Site, rel: string): Promise<boolean> {
    const below = posix.relative(site.folder, rel);
    if (site.files.has(below))
      return (await this.#copies.hashNow(rel).catch(() => null)) !== site.files.get(below);
    const now = await this.filesIn(rel);
    const live = [...site.files.keys()].filter((name) => isInside(at(site.folder, name), rel));
    const staysOff = this.#staysOff(site.folder, site.visibility);
    const known = now.filter(({ path }) => !staysOff(path));
    if (known.length !== live.length) return true;
    for (const { path } of known) {
      if ((await this.#copies.hashNow(path)) !== site.files.get(posix.relative(site.folder, path))) return true;
    }
    return false;
  }

  /**
   * What goes out with a folder that is published now: what was taken off the web on its own stays off. Where that is every page,
   * whoever publishes the folder means them.
   */
  async filesGoingOut(folder: string, visibility?: SiteVisibility): Promise<PublishedFile[]> {
    const before = this.#sites.find((site) => site.folder === folder && site.file === null);
    const seenBy = visibility ?? before?.visibility ?? 'public';
    const staysOff = this.#staysOff(folder, seenBy);
    const all = await this.filesIn(folder);
    const goingOut = all.filter(({ path }) => !staysOff(path));
    if (goingOut.some(({ path }) => isHtmlName(path))) return goingOut;
    // But for what only some can see where it is on the web by itself.
    const guarded = this.#sites.filter(
      (site) => site !== before && seenBy === 'public' && site.visibility !== seenBy,
    );
    return all.filter(({ path }) => !guarded.some((site) => site.files.has(posix.relative(site.folder, path))));
  }

  /** All files in a folder, by their paths below the workspace, without the hidden ones. */
  async filesIn(folder: string): Promise<PublishedFile[]> {
    const found: PublishedFile[] = [];
    const entries = await readdir(join(this.#root, folder), { withFileTypes: true });
    for (const entry of entries.sort((a, b) => a.name.localeCompare(b.name))) {
      const path = at(folder, entry.name);
      if (entry.name.startsWith('.')) continue;
      if (entry.isDirectory()) found.push(...(await this.filesIn(path)));
      else if (entry.isFile()) found.push({ path, size: (await stat(join(this.#root, path))).size });
    }
    return found;
  }

  /** What the pages of a folder bring along from elsewhere, by the paths below the workspace. */
  async broughtBy(folder: string): Promise<PublishedFile[]> {
    const pages = (await this.filesGoingOut(folder)).map(({ path }) => path).filter(isHtmlName);
    return this.#broughtBy(pages, (file) => isInside(file, folder));
  }

  /** What a page that is published alone puts on the web from other folders, and isn't there with it yet. */
  async newlyBroughtBy(page: string): Promise<string[]> {
    const site = this.siteOf(page);
    const brings = this.broughtAlong(page);
    const found: string[] = [];
    for (const { path } of await this.#broughtBy([page], (file) => liesAround(page, file)))
      if (!(site && isOn(site, path)) && (await brings(path))) found.push(path);
    return found;
  }

  async #broughtBy(from: readonly string[], isOwn: (file: string) => boolean): Promise<PublishedFile[]> {
    const used = new Set<string>();
    const pages = new Set(from);
    for (const page of pages) {
      const html = await readFile(join(this.#root, page), 'utf8').catch(() => '');
      const { beside, named } = await usedFiles(html, page);
      const next = await filesThere(this.#root, pagesAfter(html, page));
      for (const path of next) pages.add(path);
      for (const file of [...beside, ...named, ...next]) if (!isOwn(file)) used.add(file);
    }
    const there = await filesThere(this.#root, [...used].sort());
    const found = there.map(async (path): Promise<PublishedFile[]> => {
      const facts = await stat(join(this.#root, path)).catch(() => null);
      return facts?.isFile() ? [{ path, size: facts.size }] : [];
    });
    return (await Promise.all(found)).flat();
  }

  /** Tells whether a page takes along a file from elsewhere when nobody has looked at a list. */
  broughtAlong(page: string): (file: string) => Promise<boolean> {
    const site = this.siteOf(page);
    const isTaken = this.#takenAlong();
    return async (file) => (site !== undefined && isOn(site, file)) || isTaken(page, file);
  }

  /** What a visitor gets for a path below the workspace. `token` is that of an unlisted address. */
  find(rel: string, token: string | null): FoundFile | null {
    for (const { folder, files } of this.#seenWith(token)) {
      const hash = files.get(posix.relative(folder, rel));
      if (hash) return { rel, path: this.#copies.pathOf(hash) };
    }
    return null;
  }

  /** The same for what pages name under the service's own routes. */
  findMedia(rel: string, token: string | null): FoundFile | null {
    for (const { media } of this.#seenWith(token)) {
      const hash = media.get(rel);
      if (hash) return { rel, path: this.#copies.pathOf(hash) };
    }
    return this.find(rel, token);
  }

  /** Where a visitor finds now what had this path; null when it hasn't moved, or isn't seen any more. */
  placeNow(rel: string, token: string | null): string | null {
    for (const path of [rel, `${rel}.html`]) {
      // Another item may have had the same path before, or have it since.
      for (const [from, to] of this.#gone) {
        const now = isInside(path, from) && to + path.slice(from.length);
        if (now && this.shows(now, token)) return now;
      }
    }
    return null;
  }

  /** A folder can be seen for its first page alone. */
  shows(rel: string, token: string | null): boolean {
    const places = [rel, ...FIRST_PAGES.map((name) => at(rel, name))];
    return places.some((place) => this.find(place, token)) || this.pagesIn(rel, token).length > 0;
  }

  /** The pages in a folder that a visitor sees there. */
  pagesIn(folder: string, token: string | null): string[] {
    const all = this.#seenWith(token).flatMap((site) =>
      site.file === null && isInside(folder, site.folder)
        ? [...site.files.keys()].map((name) => at(site.folder, name))
        : [],
    );
    return all.filter((path) => isHtmlName(path) && path.startsWith(folder && `${folder}/`));
  }

  /** Whether a page that people can see now holds this text. */
  async holds(text: string): Promise<boolean> {
    const isShown = (hash: Hash | null | undefined): boolean =>
      this.#sites.some(({ files }) => [...files].some(([name, own]) => own === hash && isHtmlName(name)));
    if (isShown(await this.#found.get(text))) return true;
    const finding = this.#copyWith(text);
    this.#found.set(text, finding);
    const forget = () => this.#found.delete(text);
    finding.then((hash) => hash ?? forget(), forget);
    return isShown(await finding);
  }

  async #copyWith(text: string): Promise<Hash | null> {
    for (const { files } of this.#sites) {
      for (const [name, hash] of files) {
        if (isHtmlName(name) && (await readFile(this.#copies.pathOf(hash))).includes(text)) return hash;
      }
    }
    return null;
  }

  // Changes

  /** What was published alone in the folder shows the same from now on, and so does a folder around it. */
  publishFolder(folder: string, wish: PublishWish): Promise<Site> {
    return this.#change(async () => {
      const all = (await this.filesIn(folder)).map(({ path }) => path);
      const before = this.#sites.find((one) => one.folder === folder && one.file === null);
      const visibility = wish.visibility ?? before?.visibility ?? 'public';
      const files = (await this.filesGoingOut(folder, visibility)).map(({ path }) => path);
      this.#forgetAway(folder);
      const site = await this.#publish(folder, null, files, wish);
      this.#takeBackIn(folder, visibility);
      const inner = this.#sites.filter(
        (one) => one !== site && isInside(at(one.folder, one.file ?? ''), folder),
      );
      for (const one of inner) {
        const own = all.filter((path) => one.files.has(posix.relative(one.folder, path)));
        const isShown = own.every((path) => site.files.has(posix.relative(folder, path)));
        // For everybody, both have one address.
        if (isShown && one.visibility === 'public' && site.visibility === 'public') {
          this.#sites = this.#sites.filter((other) => other !== one);
          // What it only brought along is on the web with its own folder.
          const off = one.without.filter((name) => !name.startsWith('../'));
          const here = off.map((name) => posix.relative(folder, at(one.folder, name)));
          site.without = [...new Set([...site.without, ...here])];
        } else await this.#refresh(one, own, wish);
      }
      const around = this.#sites.filter(
        (one) => one !== site && !inner.includes(one) && one.file === null && isInside(folder, one.folder),
      );
      for (const one of around) {
        const own = files.filter((path) => one.files.has(posix.relative(one.folder, path)));
        if (visibility === 'public' || visibility === one.visibility) await this.#refresh(one, own, wish);
        // Who has the link alone isn't everybody.
        else await this.#takeOff(one, folder);
      }
      this.#dropEmpty(site);
      return site;
    });
  }

  /** A page becomes what it is now wherever it is seen in this way already; else it is published alone. */
  publishFile(folder: string, file: string, wish: PublishWish): Promise<Site> {
    return this.#change(async () => {
      const rel = at(folder, file);
      const visibility = wish.visibility ?? this.siteOf(rel)?.visibility ?? 'public';
      const around = this.#holding(rel);
      this.#forgetAway(rel);
      this.#takeBackIn(rel, visibility);
      const same = around.filter((site) => site.visibility === visibility);
      // What everybody reads is no older for those who have a link to the folder.
      for (const site of visibility === 'public' ? around : same) {
        await this.#refresh(site, [rel], wish);
        if (site.file === file) site.feedListed = wish.feedListed ?? site.feedListed;
      }
      // Who has the link alone isn't everybody.
      if (visibility === 'unlisted') {
        for (const site of around) if (site.visibility === 'public') takeOut(site, rel);
        this.#dropEmpty();
      }
      return same[0] ?? this.#publish(folder, file, [rel], { ...wish, visibility });
    });
  }

  /**
   * Nobody sees the folder or the page any more. False when nobody did. One that is deleted isn't missed when it comes back. Where it
   * `mayReturn`, the links that people have open it once it is published again.
   */
  unpublish(rel: string, { isDeleted = false, mayReturn = false } = {}): Promise<boolean> {
    return this.#change(async () => {
      const had = this.#holding(rel).length > 0;
      this.#forgetAway(rel);
      // What comes in its place is something else.
      if (isDeleted && !mayReturn)
        for (const path of this.#tokens.keys()) if (isInside(path, rel)) this.#tokens.delete(path);
      for (const site of this.#sites) {
        const { folder, file, without } = site;
        const isOwn = isInside(at(folder, file ?? ''), rel) || (file === null && isInside(rel, folder));
        // Another page shows its pictures on, but doesn't lead to its pages any more.
        if (isOwn && !isDeleted) await this.#takeOff(site, rel);
        else takeOut(site, rel, isOwn ? undefined : isHtmlName);
        if (isDeleted) site.without = without;
        if (mayReturn && !hasPages(site)) this.#tokens.set(at(folder, file ?? ''), site.token);
      }
      this.#dropEmpty();
      if (isDeleted && !mayReturn)
        for (const path of this.#off) if (isInside(path, rel)) this.#off.delete(path);
      return had;
    });
  }

  /** Takes down everything that people could see, also by a link. Answers how many pages that were. */
  unpublishAll(): Promise<number> {
    return this.#change(async () => {
      const count = this.visiblePages().size;
      this.#keepOff(this.#all);
      this.#sites = this.#empty = [];
      this.#tokens.clear();
      return count;
    });
  }

  /**
   * Changes a page wherever people see it. `change` answers null for a copy that stays as it is. Answers whether any is another
   * one now.
   */
  changeLive(rel: string, change: (html: string) => string | null): Promise<boolean> {
    return this.#change(async () => {
      let hasChanged = false;
      for (const site of this.#sites) {
        const name = posix.relative(site.folder, rel);
        const hash = site.files.get(name);
        const next = hash ? change(textOf(await readFile(this.#copies.pathOf(hash)), rel)) : null;
        if (next === null) continue;
        site.files.set(name, await this.#copies.write(Buffer.from(next)));
        hasChanged = true;
      }
      return hasChanged;
    });
  }

  /** The old link is dead from now on. Null when it isn't the current one. */
  resetToken(token: string): Promise<string | null> {
    return this.#change(async () => {
      const site = this.#sites.find((one) => one.visibility === 'unlisted' && one.token === token);
      if (!site) return null;
      site.token = newToken();
      return site.token;
    });
  }

  /**
   * An item has moved, and what is published of it has moved along. What was on the web only with its folder, and lies elsewhere
   * now, isn't any more, unless everybody sees the folder that it lies in now, or it has come back.
   */
  moved(from: string, to: string): Promise<void> {
    // Nearly all that moves was never on the web, and each step of a long list of files waits for the one before.
    return this.#inTurn(async () => {
      if (this.#isAbout(from)) await this.#keeping(() => this.#move(from, to));
    });
  }

  async #move(from: string, to: string): Promise<void> {
    const follow = (path: string) => afterMove(path, from, to);
    if (this.pages().some((path) => isInside(path, from))) {
      for (const [old, now] of this.#gone) this.#gone.set(old, follow(now));
      this.#gone.delete(to);
      this.#gone.set(from, to);
    }
    const left = new Map<string, Hash>();
    for (const site of this.#all) {
      const gone = await this.#follow(site, follow);
      if (site.visibility === 'public') for (const [path, hash] of gone) left.set(path, hash);
    }
    for (const { folder, file, visibility, files } of this.#sites) {
      if (file !== null || visibility !== 'public') continue;
      for (const [path, hash] of left) {
        const name = posix.relative(folder, path);
        if (!name.startsWith('../') && !files.has(name)) files.set(name, hash);
      }
    }
    const all = this.#all;
    for (const site of all) comeBack(site, left);
    this.#sites = all.filter(hasPages);
    this.#empty = all.filter((site) => !hasPages(site) && site.away.size > 0);
    this.#tokens = new Map([...this.#tokens].map(([path, token]) => [follow(path), token]));
    this.#off = new Set([...this.#off].map(follow));
    for (const [path, settings] of [...this.#settings]) {
      this.#settings.delete(path);
      this.#settings.set(follow(path), settings);
    }
  }

  // Inside

  get #all(): Site[] {
    return [...this.#sites, ...this.#empty];
  }

  /** Whether anything here is kept by the path of an item, or of something in it. */
  #isAbout(rel: string): boolean {
    const isIn = (path: string) => isInside(path, rel);
    const others = [this.#settings, this.#tokens, this.#off].flatMap((kept) => [...kept.keys()]);
    return others.some(isIn) || this.#all.some((site) => isIn(site.folder) || names(site, rel));
  }

  /** Whatever becomes of an item where it is now holds, also in its old folder. */
  #forgetAway(rel: string): void {
    for (const { away } of this.#all)
      for (const path of away.keys()) if (isInside(path, rel)) away.delete(path);
    this.#keepOff(this.#empty.filter(({ folder }) => isInside(folder, rel)));
    this.#empty = this.#empty.filter(({ folder }) => !isInside(folder, rel));
  }

  /** Sites that show nothing any more go, but for a new one. */
  #dropEmpty(isNew?: Site): void {
    const isLeft = (site: Site) => site === isNew || hasPages(site);
    this.#keepOff(this.#sites.filter((site) => !isLeft(site)));
    this.#sites = this.#sites.filter(isLeft);
  }

  /** Of sites that go. */
  #keepOff(sites: readonly Site[]): void {
    for (const { folder, file, without } of sites)
      for (const name of without)
        if (file === null && name && !name.startsWith('..')) this.#off.add(at(folder, name));
  }

  /** Answers what isn't on the site any more, and what its pages show, by the paths below the workspace. */
  async #follow(site: Site, follow: (path: string) => string): Promise<Map<string, Hash>> {
    const { folder, file, files } = site;
    site.folder = file === null ? follow(folder) : parentRel(follow(at(folder, file)));
    if (file !== null) site.file = baseName(follow(at(folder, file)));
    const nameNow = (name: string) => posix.relative(site.folder, follow(at(folder, name)));
    site.without = site.without.map(nameNow);
    site.away = new Map([...site.away].map(([path, hash]) => [follow(path), hash]));
    site.files = new Map();
    const left = new Map<string, Hash>();
    for (const [name, hash] of files) {
      const now = nameNow(name);
      const hasLeft = file === null && !name.startsWith('../') && now.startsWith('../');
      // What is in the trash may come back.
      if (hasLeft && !isInTrash(at(site.folder, now))) left.set(at(site.folder, now), hash);
      else site.files.set(now, hash);
    }
    for (const [path, hash] of left) site.away.set(path, hash);
    if ([...files.keys()].every((name) => site.files.has(name))) return left;
    // The copies of the pages name their pictures as they did: each is found under that name, too.
    for (const [name, hash] of files) {
      if (!isHtmlName(name)) continue;
      const [was, now] = [at(folder, name), at(site.folder, nameNow(name))];
      const html = await this.#copies.read(hash);
      for (const [before, after] of shownFrom(html, was, now)) {
        const shown = isInTrash(follow(before)) ? undefined : files.get(posix.relative(folder, before));
        const [all, asked] = left.has(now) ? [left, after] : [site.files, posix.relative(site.folder, after)];
        if (shown && !all.has(asked)) all.set(asked, shown);
      }
    }
    return left;
  }

  /** Takes a page or a folder off a site. What the site's other pages show of the folder stays. */
  async #takeOff(site: Site, rel: string): Promise<void> {
    const before = new Map(site.files);
    takeOut(site, rel);
    if (isHtmlName(rel) || site.files.size === before.size) return;
    for (const [name, hash] of [...site.files]) {
      const html = isHtmlName(name) ? await this.#copies.read(hash) : '';
      for (const path of (await usedFiles(html, at(site.folder, name))).beside) {
        const shown = posix.relative(site.folder, path);
        if (before.has(shown)) site.files.set(shown, before.get(shown)!);
      }
    }
  }

  /**
   * Tells of a file whether it was taken off the web on its own, or with a folder further in than the one that is published, and isn't
   * seen in this way since: a page that everybody reads may show a picture of that folder.
   */
  #staysOff(folder: string, visibility: SiteVisibility): (path: string) => boolean {
    const off = this.#all.flatMap(({ folder: around, without }) =>
      // What it only brought along from elsewhere is on the web with its own folder.
      without.filter((name) => !name.startsWith('../')).map((name) => at(around, name)),
    );
    const within = [...off, ...this.#off].filter(
      (place) => place !== folder && (!folder || isInside(place, folder)),
    );
    const seen = this.#sites.filter((site) => site.visibility === visibility);
    return (path) =>
      within.some((place) => isInside(path, place)) &&
      !seen.some((site) => site.files.has(posix.relative(site.folder, path)));
  }

  /** Somebody publishes this very item: it is on the web from now on whenever what is around it is published. */
  #takeBackIn(rel: string, visibility: SiteVisibility): void {
    if (visibility === 'public') this.#off.delete(rel);
    for (const site of this.#sites) {
      if (visibility !== 'public' && site.visibility !== visibility) continue;
      site.without = site.without.filter((name) => at(site.folder, name) !== rel);
    }
  }

  async #publish(folder: string, file: string | null, paths: string[], wish: PublishWish): Promise<Site> {
    const before = this.#sites.find((site) => site.folder === folder && site.file === file);
    const publishedAt = wish.publishedAt ?? new Date().toISOString();
    const by = wish.by ?? before?.by;
    const feed = wish.feed ?? before?.feed;
    const off = [...this.#off].filter((path) => file === null && (!folder || isInside(path, folder)));
    const goingOut = new Set(paths);
    const left = off.length ? (await this.filesIn(folder)).filter(({ path }) => !goingOut.has(path)) : [];
    const isIn = (place: string) => (path: string) => isInside(path, place);
    // Something of a folder that is off may go out, as it is seen elsewhere: the rest stays off next time, too.
    const staysOff = off.filter(
      (place) => !paths.some(isIn(place)) || left.map(({ path }) => path).some(isIn(place)),
    );
    const site: Site = {
      folder,
      file,
      visibility: wish.visibility ?? before?.visibility ?? 'public',
      token: before?.token ?? this.#tokens.get(at(folder, file ?? '')) ?? newToken(),
      feedListed: wish.feedListed ?? before?.feedListed ?? false,
      publishedAt,
      firstPublishedAt: before?.firstPublishedAt ?? before?.publishedAt ?? publishedAt,
      ...(await this.#copy(folder, paths, before, wish)),
      without: [...(before?.without ?? []), ...staysOff.map((path) => posix.relative(folder, path))],
      away: new Map(),
      ...(by && { by }),
      ...(feed && { feed }),
    };
    this.#tokens.delete(at(folder, file ?? ''));
    for (const path of off) this.#off.delete(path);
    this.#sites = [...this.#sites.filter((one) => one !== before), site];
    return site;
  }

  /** These files of a site become what they are now. */
  async #refresh(site: Site, paths: readonly string[], wish: PublishWish): Promise<void> {
    const copy = await this.#copy(site.folder, paths, site, wish);
    for (const [path, hash] of copy.files) site.files.set(path, hash);
    for (const [path, hash] of copy.media) site.media.set(path, hash);
    site.publishedAt = wish.publishedAt ?? new Date().toISOString();
  }

  /** Copies files and what their pages use from elsewhere. What was on the site `before` stays there. */
  async #copy(
    folder: string,
    paths: readonly string[],
    before: Site | undefined,
    { along = [] }: PublishWish,
  ): Promise<Pick<Site, 'files' | 'media'>> {
    const files = new Map<string, Hash>();
    const media = new Map<string, Hash>();
    const seen = new Set(along);
    const isKnown = (path: string) => (before && isOn(before, path)) || seen.has(path);
    const isTaken = this.#takenAlong();
    const all = new Set(paths);
    for (const rel of all) {
      files.set(posix.relative(folder, rel), await this.#copies.take(rel));
      if (!isHtmlName(rel)) continue;
      const html = await readFile(join(this.#root, rel), 'utf8');
      const used = await usedFiles(html, rel);
      // What is named and isn't there is missing on the site too.
      const goesOut = async (path: string) => isKnown(path) || (await isTaken(rel, path));
      const isOff = (path: string) =>
        !seen.has(path) &&
        ([...this.#off].some((place) => isInside(path, place)) ||
          before?.without.some((name) => isInside(path, at(before.folder, name))));
      const copyOf = async (path: string) => {
        if (!(await goesOut(path))) return null;
        return this.#copies.take(path).catch((error) => {
          // Else the page would stand on the web without its pictures, and count as published.
          if (isDiskFull(error)) throw error;
          return null;
        });
      };
      for (const path of await filesThere(this.#root, pagesAfter(html, rel)))
        if (!isOff(path) && (await goesOut(path))) all.add(path);
      for (const path of await filesThere(this.#root, used.beside)) {
        const hash = await copyOf(path);
        if (hash) files.set(posix.relative(folder, path), hash);
      }
      for (const path of await filesThere(this.#root, used.named)) {
        const hash = await copyOf(path);
        if (hash) media.set(path, hash);
      }
    }
    return { files, media };
  }

  #holding(rel: string): Site[] {
    return this.#sites.filter(({ folder, file, files, without }) => {
      if (file !== null) return at(folder, file) === rel;
      if (!isInside(rel, folder)) return false;
      const below = rel.slice(folder.length + 1);
      if (!below || files.has(below)) return true;
      const hasPagesAlone = isOff(below, without);
      return [...files.keys()].some(
        (name) => name.startsWith(`${below}/`) && (!hasPagesAlone || isHtmlName(name)),
      );
    });
  }

  /** The link that people were given opens a site also once everybody can find it. */
  #seenWith(token: string | null): Site[] {
    return this.#sites.filter((site) => (token === null ? site.visibility === 'public' : site.token === token));
  }

  #change<T>(change: () => Promise<T>): Promise<T> {
    return this.#inTurn(() => this.#keeping(change));
  }

  #inTurn<T>(step: () => Promise<T>): Promise<T> {
    const done = this.#chain.then(step);
    this.#chain = done.catch(() => {});
    return done;
  }

  async #keeping<T>(change: () => Promise<T>): Promise<T> {
    const answer = await change();
    this.#keep();
    // What no site shows any more goes.
    await this.#copies.keepOnly(new Set(this.#all.flatMap(hashesOf)));
    return answer;
  }

  #keep(): void {
    const sites = this.#all.map((site) => ({
      ...site,
      files: [...site.files],
      media: [...site.media],
      away: [...site.away],
    }));
    const [settings, gone, tokens] = [[...this.#settings], [...this.#gone], [...this.#tokens]];
    const kept: Kept = { sites, settings, gone, tokens, off: [...this.#off] };
    writeKept(this.#list, kept);
  }
}

interface Kept {
  sites: (Omit<Site, 'files' | 'media' | 'away'> & {
    files: [string, Hash][];
    media: [string, Hash][];
    /** Missing in lists from before it was kept. */
    away?: [string, Hash][];
  })[];
  settings: [string, SiteSettings][];
  /** Missing in lists from before it was kept. */
  gone?: [string, string][];
  tokens?: [string, string][];
  off?: string[];
}

/** Of a folder that was taken off the web, other pages may show pictures on. */
function isOff(name: string, without: readonly string[]): boolean {
  return without.some((off) => isInside(name, off));
}

function newToken(): string {
  return randomBytes(12).toString('base64url');
}

function hashesOf({ files, media, away }: Site): Hash[] {
  return [files, media, away].flatMap((some) => [...some.values()]);
}
