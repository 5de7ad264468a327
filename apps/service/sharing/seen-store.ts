// The files of a workspace as whoever asks may see them. Each request runs as its person: for them, what is closed isn't
// there, by whichever road they come, and what is there says what they may do with it. The service's own work sees everything.
import { AsyncLocalStorage } from 'node:async_hooks';
import { DATA_FOLDER, isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { childRel, LocalPathError } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { isPageOrText } from '../../desktop/main/private-share/named-files.ts';
import { noteColleague, noteOtherWriter } from '../../desktop/main/private-share/written-by-others.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { VERSION_EVERY_MS } from '../../desktop/main/workspace/page-versions.ts';
import { keepingInTrash } from '../../desktop/main/workspace/replace-seen.ts';

/** Of a folder that whoever asks may not even see. */
export const NAME_TAKEN = 'This name is taken. Choose another one.';

/** How a person sees the places of workspaces, by their paths below them. */
export interface Sight {
  /** The person's id. */
  person: string;
  /** Whether they belong to the workspace, and the part around a place that is shared with them. */
  shareAt(store: LocalStore, rel: string): { isGuest: boolean; within: string | undefined };
  isClosed(store: LocalStore, rel: string): boolean;
  /** Null where the person may do everything. */
  rightsAt(store: LocalStore, rel: string): Pick<TreeNode, 'permissions' | 'effectiveRole'> | null;
  mayWrite(store: LocalStore, rel: string): boolean;
}

export class SeenStore extends LocalStore {
  override whoWrites = whoLooks;
  /** What guests have left in files that aren't pages, by their places, and when the state before that went to the trash. */
  readonly #byGuests = new Map<string, { left: string; since: number }>();

  override relOf(key: unknown): string {
    const rel = super.relOf(key);
    if (!isSeen(this, rel)) throw new LocalHttpError(404, 'Not Found');
    return rel;
  }

  override async list(...asked: Parameters<LocalStore['list']>): Promise<TreeNode[]> {
    const nodes = await super.list(...asked);
    const sight = looking.getStore();
    return sight ? this.#seen(nodes, sight) : nodes;
  }

  override async stat(rel: string): Promise<TreeNode | null> {
    const node = await super.stat(rel);
    return node && { ...node, ...looking.getStore()?.rightsAt(this, rel) };
  }

  /** A page in which a guest writes has their scripts from then on. */
  override async write(...[rel, content, revision, fence]: Parameters<LocalStore['write']>): Promise<string> {
    if (fence?.isUpkeep) return super.write(rel, content, revision, fence);
    const isThere = await this.exists(rel);
    if (isThere) await this.#noteWriter(rel);
    // However new the last version is: what others have written since is no guest's to lose.
    const keepsVersion = fence?.keepsVersion || (isThere && (await this.#isOthersPage(rel)));
    const write = () => super.write(rel, content, revision, { ...fence, keepsVersion });
    const since = (revision && this.#byGuests.get(rel)?.since) || 0;
    const written = await this.#keeping(rel, write, since);
    if (!isThere) await this.#noteWriter(rel, true);
    return written;
  }

  /** Whether a guest is about to write in a page that somebody else has written last. */
  async #isOthersPage(rel: string): Promise<boolean> {
    const sight = looking.getStore();
    if (!isHtmlName(rel) || !sight?.shareAt(this, rel).isGuest) return false;
    return (await this.versions.authors(rel)).now !== sight.person;
  }

  /**
   * What a guest replaces can be had back: pages have versions, and all else goes to the trash, unless they have written it themselves. `since`
   * is when that happened last, where one state in a few minutes is enough, as with versions: of those who write together.
   */
  async #keeping<T>(rel: string, replace: () => Promise<T>, since = 0): Promise<T> {
    const sight = looking.getStore();
    if (!sight?.shareAt(this, rel).isGuest || isHtmlName(rel)) return replace();
    const state = async () => {
      const { facts } = await this.fileAt(rel);
      return `${sight.person} ${facts.size} ${facts.mtimeMs}`;
    };
    const known = this.#byGuests.get(rel);
    const isOwn = known !== undefined && known.left === (await state().catch(() => ''));
    const isKept = isOwn || this.now() - since < VERSION_EVERY_MS;
    const done = isKept
      ? await replace()
      : await seeingAll(() => keepingInTrash(this, rel, () => looking.run(sight, replace)));
    this.#byGuests.set(rel, { left: await state(), since: isKept ? since || known!.since : this.now() });
    return done;
  }

  override async createFile(
    ...asked: Parameters<LocalStore['createFile']>
  ): ReturnType<LocalStore['createFile']> {
    const made = await super.createFile(...asked);
    if (made.created) await this.#noteWriter(made.rel, true);
    return made;
  }

  /** What they write may run in pages that they don't see. */
  async #noteWriter(rel: string, isNew = false): Promise<void> {
    const sight = looking.getStore();
    if (!sight || !isPageOrText(rel)) return;
    const { isGuest, within } = sight.shareAt(this, rel);
    await seeingAll(() =>
      isGuest
        ? noteOtherWriter(this, rel, { isNew, within: within ?? rel })
        : noteColleague(this, rel, sight.person, within),
    );
  }

  /** Nobody gets into a folder that they don't see by asking for a new one of its name. */
  override createFolder(...[parent, name, options]: Parameters<LocalStore['createFolder']>): Promise<string> {
    if (!options?.ensureUnique && !isSeen(this, childRel(parent, name, this.rules)))
      throw new LocalPathError(NAME_TAKEN);
    return super.createFolder(parent, name, options);
  }

  /** Somebody may just have made a private folder where this one was to be. */
  override async makeFoldersAbove(rel: string): Promise<void> {
    await super.makeFoldersAbove(rel);
    if (!isSeen(this, rel)) throw new LocalPathError(NAME_TAKEN);
  }

  override async rename(...[rel, name]: Parameters<LocalStore['rename']>): Promise<string> {
    return super.rename(movable(rel), name);
  }

  override async relocate(...[rel, ...more]: Parameters<LocalStore['relocate']>): Promise<string> {
    return super.relocate(movable(rel), ...more);
  }

  override async copy(...[rel, ...more]: Parameters<LocalStore['copy']>): ReturnType<LocalStore['copy']> {
    return super.copy(movable(rel), ...more);
  }

  /** What somebody has written follows its file or folder only to where they may write. */
  protected override mayFollow(rel: string): boolean {
    return looking.getStore()?.mayWrite(this, rel) ?? true;
  }

  override async placeNow(rel: string): Promise<string | null> {
    const place = await super.placeNow(rel);
    return place !== null && this.mayFollow(place) ? place : null;
  }

  /** What was begun for a folder doesn't arrive in it once it lies where whoever sends it can't write. */
  override async takeIn(...[path, folder, ...more]: Parameters<LocalStore['takeIn']>): Promise<string> {
    if (!isSeen(this, folder)) throw new LocalHttpError(404, 'Not Found');
    const take = () => super.takeIn(path, folder, ...more);
    const [name, wish] = more;
    const rel = await (wish?.replace ? this.#keeping(childRel(folder, name, this.rules), take) : take());
    await this.#noteWriter(rel, true);
    return rel;
  }

  override async trash(rel: string, mayGo?: () => Promise<void>): Promise<string | null> {
    return super.trash(movable(rel), mayGo);
  }

  #seen(nodes: readonly TreeNode[], sight: Sight): TreeNode[] {
    return nodes.flatMap((node) => {
      const rel = (node.path ?? '').slice(this.rules.slug.length + 1);
      if (sight.isClosed(this, rel)) return [];
      const children = node.children && { children: this.#seen(node.children, sight) };
      return { ...node, ...sight.rightsAt(this, rel), ...children };
    });
  }
}

/**
 * The trash, the folder of everybody's chats, and those for data: each holds what is closed to others, so nobody takes one whole.
 */
export function isServicesOwn(rel: string): boolean {
  return (rel.startsWith('.') && !rel.includes('/')) || leafOf(rel) === DATA_FOLDER;
}

function movable(rel: string): string {
  if (isServicesOwn(rel)) throw new LocalHttpError(404, 'Not Found');
  return rel;
}

/** Whether a place is there for whoever has asked. */
export function isSeen(store: LocalStore, rel: string): boolean {
  return !looking.getStore()?.isClosed(store, rel);
}

/** The id of whoever has asked; null in the service's own work. */
export function whoLooks(): string | null {
  return looking.getStore()?.person ?? null;
}

/** Runs what somebody has asked for. */
export function asSeen<T>(sight: Sight, run: () => T): T {
  return looking.run(sight, run);
}

/** Runs the service's own work, which a request has only set off. */
export function seeingAll<T>(run: () => T): T {
  return looking.exit(run);
}

const looking = new AsyncLocalStorage<Sight>();
