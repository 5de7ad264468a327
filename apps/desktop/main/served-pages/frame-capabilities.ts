// Each opened document is served from a host of its own, whose name is a secret: 32 random hexadecimal digits. Who
// knows the name may do what that one document may do, until the capability is dropped. Pages that are edited come back to
// the same host (`lasting-hosts.ts`).
import { randomBytes } from 'node:crypto';
import { afterMove, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import {
  CAP_HOST_SUFFIX,
  CLOUD_CAP_HOST_SUFFIX,
  type HostFamily,
  idOfLabel,
  LOCAL_SCHEME,
  SERVICE_CAP_HOST_SUFFIX,
} from '#shared/shell/local-hosts.ts';
import type { Belonging } from '../workspace/belongings.ts';

const SUFFIXES: Readonly<Record<HostFamily, string>> = {
  lxcloud: CLOUD_CAP_HOST_SUFFIX,
  lxlocal: CAP_HOST_SUFFIX,
  lxservice: SERVICE_CAP_HOST_SUFFIX,
};

/** A document that is opened again and again keeps only its newest capabilities. */
export const KEEP_PER_DOC = 8;

export interface FrameCapability {
  id: string;
  /** The document's path in its workspace, and its folder's. */
  docRel: string;
  folderRel: string;
  mintedAt: number;
  /** Where a document is opened on its host again and again: the origin of the app, which alone may show it. */
  lastsIn?: string;
}

export interface CapabilityWatcher {
  minted?(capability: FrameCapability): void;
  dropped?(id: string): void;
}

export class FrameCapabilities {
  /** The family of the documents' hosts. */
  readonly family: HostFamily;
  readonly #byId = new Map<string, FrameCapability>();
  /** The ids minted for each document, oldest first. */
  readonly #byDoc = new Map<string, string[]>();
  readonly #watchers: CapabilityWatcher[] = [];

  constructor(family: HostFamily = 'lxlocal') {
    this.family = family;
  }

  watch(watcher: CapabilityWatcher): void {
    this.#watchers.push(watcher);
  }

  mint(docRel: string, now = Date.now()): FrameCapability {
    const capability = this.#hold(docRel, randomBytes(16).toString('hex'), now);
    const ids = this.#byDoc.get(docRel) ?? [];
    ids.push(capability.id);
    this.#byDoc.set(docRel, ids);
    while (ids.length > KEEP_PER_DOC) this.drop(ids.shift()!);
    return capability;
  }

  /** All windows that edit the document share this one, so it doesn't wear out. */
  mintLasting(docRel: string, id: string, lastsIn: string): FrameCapability {
    const held = this.#byId.get(id);
    if (!held) return this.#hold(docRel, id, Date.now(), lastsIn);
    if (held.docRel !== docRel) this.repoint(held, docRel);
    held.lastsIn = lastsIn;
    return held;
  }

  /** From now on it doesn't wear out: however often its document is previewed, what somebody writes in stays whole. */
  keep({ id, docRel }: FrameCapability): void {
    this.#byDoc.set(docRel, this.#byDoc.get(docRel)?.filter((held) => held !== id) ?? []);
  }

  /** Its document has another path now: it may do there what it could do before, and nothing at the old place. */
  repoint(capability: FrameCapability, docRel: string): void {
    const { id, docRel: before } = capability;
    if (this.#byDoc.get(before)?.includes(id)) {
      this.keep(capability);
      this.#byDoc.set(docRel, [...(this.#byDoc.get(docRel) ?? []), id]);
    }
    Object.assign(capability, { docRel, folderRel: parentRel(docRel) });
  }

  /**
   * A page takes its hosts along, and away with it when a new one gets its name. One that was deleted may be made anew by whoever writes in it.
   */
  following(): Belonging {
    return {
      name: 'open pages',
      turn: 'first',
      moved: (from, to) => {
        for (const capability of isInTrash(to) ? [] : this.#byId.values())
          if (isInside(capability.docRel, from))
            this.repoint(capability, afterMove(capability.docRel, from, to));
      },
    };
  }

  drop(id: string): void {
    if (!this.#byId.delete(id)) return;
    for (const watcher of this.#watchers) watcher.dropped?.(id);
  }

  /** At sign-out, and when the view that the documents were opened in closes. */
  clear(): void {
    for (const id of [...this.#byId.keys()]) this.drop(id);
    this.#byDoc.clear();
  }

  /** The capability that an address names; null when it was never minted or is no longer held. */
  forUrl(url: URL): FrameCapability | null {
    if (url.protocol === LOCAL_SCHEME) return this.#held(idOfLabel(url.hostname));
    return /^https?:$/.test(url.protocol) ? this.forHost(url.hostname) : null;
  }

  forHost(host: string): FrameCapability | null {
    const name = host.toLowerCase();
    const suffix = SUFFIXES[this.family];
    return name.endsWith(suffix) ? this.#held(idOfLabel(name.slice(0, -suffix.length))) : null;
  }

  #hold(docRel: string, id: string, mintedAt: number, lastsIn?: string): FrameCapability {
    const capability = { id, docRel, folderRel: parentRel(docRel), mintedAt, lastsIn };
    this.#byId.set(id, capability);
    for (const watcher of this.#watchers) watcher.minted?.(capability);
    return capability;
  }

  #held(id: string | null): FrameCapability | null {
    return (id && this.#byId.get(id)) || null;
  }
}
