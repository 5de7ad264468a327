// Pages that something speaks against: the public gallery shows them only once the staff have listed them. A listing holds for the
// words that they saw; with others, the page waits again. Nobody looks for such pages here: a few of the samples are held.
import { createHash } from 'node:crypto';
import { posix } from 'node:path';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import type { PageSignal, ReviewDecision, ReviewStatus } from '#shared/service/admin/gallery.ts';
import type { ListedPage } from '../../feed/listed-pages.ts';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { allFolderIds, folderIdOf, idsInside } from '../../workspaces/folder-ids.ts';
import { type Touched, touchedOf } from '../touched.ts';

interface Held {
  signals: PageSignal[];
  decision?: ReviewDecision;
  /** What of it the staff have listed, the newest last: several pages may show the same folder. */
  seen?: readonly string[];
}

/** So many of these are remembered. */
const MOST_SEEN = 50;

/** By the workspace's id and the folder in which it begins. */
const SAMPLES: Readonly<Record<string, Readonly<Record<string, Omit<Held, 'seen'>>>>> = {
  'ws-chiara': {
    'For everybody/The price list': {
      signals: [
        { code: 'dense:payments', evidence: '6 prices' },
        { code: 'title:payments', evidence: 'price' },
      ],
    },
    'For everybody/Lunch without the litter': {
      signals: [{ code: 'phrase:payments', evidence: 'Tap your card' }],
      decision: 'approve',
    },
  },
  'ws-dana': {
    'For everybody/Learn to swim': {
      signals: [{ code: 'phrase:payments', evidence: '45 for all evenings' }, { code: 'input:credentials' }],
    },
    'For everybody/Budget for the fair': {
      signals: [{ code: 'mix:earn-money+betting+banking', evidence: 'raffle' }],
    },
  },
  'ws-emil': {
    'For everybody/Noor Lindqvist': {
      signals: [{ code: 'phrase:money-rate', evidence: 'a third less' }],
      decision: 'hide',
    },
  },
};

/**
 * By the id of its folder: it stays held when that is renamed, published anew under another link, or together with others in the
 * folder around it.
 */
const KIND = 'gallery-page';
const BEGUN = 'gallery/samples';

export class HeldPages {
  readonly #touched: Touched;

  constructor(touched: Touched) {
    this.#touched = touched;
  }

  /** Those that the gallery may show. */
  shown(pages: readonly ListedPage[]): ListedPage[] {
    return pages.filter((page) => (this.of(page)?.status ?? 'APPROVED') === 'APPROVED');
  }

  /** Null for a page that nothing speaks against. */
  of(page: ListedPage): { signals: PageSignal[]; status: ReviewStatus } | null {
    this.#begin(page);
    const held = this.#heldIn(page).map(([, one]) => one);
    if (held.length === 0) return null;
    const signals = held.flatMap((one) => one.signals);
    if (held.some(({ decision }) => decision === 'hide')) return { signals, status: 'KEPT_HIDDEN' };
    const isListed = held.every(({ decision, seen }) => decision && seen?.includes(contentOf(page)));
    return { signals, status: isListed ? 'APPROVED' : 'HELD' };
  }

  decide(page: ListedPage, decision: ReviewDecision): void {
    const content = contentOf(page);
    for (const [id, { seen = [] }] of this.#heldIn(page)) {
      const listed = decision === 'approve' ? [...new Set([...seen, content])].slice(-MOST_SEEN) : [];
      this.#touched.change(`${KIND}/${id}`, { decision, seen: listed });
    }
  }

  /** What of it is held, by the ids of the folders. */
  #heldIn({ workspace, site }: ListedPage): [id: string, held: Held][] {
    return allFolderIds(workspace).flatMap(([id, rel]) => {
      const held = this.#touched.of(`${KIND}/${id}`) as unknown as Partial<Held>;
      return held.signals && hasPagesOf(site, rel) ? [[id, held as Held]] : [];
    });
  }

  /** Each sample is held from the first time that somebody asks for it. */
  #begin(page: ListedPage): void {
    const { workspace, site } = page;
    for (const [folder, sample] of Object.entries(SAMPLES[workspace.id] ?? {})) {
      const begun = `${BEGUN}/${workspace.id}/${folder}`;
      if (this.#touched.of(begun).begun || !hasPagesOf(site, folder)) continue;
      const held = sample.decision ? { ...sample, seen: [contentOf(page)] } : sample;
      this.#touched.change(`${KIND}/${folderIdOf(workspace, folder)}`, { ...held });
      this.#touched.change(begun, { begun: true });
    }
  }
}

export const heldPagesOf = oneForEach((world: World) => new HeldPages(touchedOf(world)));

/** Undefined for a folder that has none yet. */
export function placeIdOf({ workspace, site }: ListedPage): string | undefined {
  return idsInside(workspace, site.folder).find(([, rel]) => rel === site.folder)?.[0];
}

/** Whether a site shows pages that lie in a folder. What it only uses from there doesn't count. */
function hasPagesOf({ folder, files }: ListedPage['site'], rel: string): boolean {
  const own = [...files.keys()].filter((name) => isHtmlName(name) && !name.startsWith('../'));
  return own.some((name) => isInside(posix.join(folder, name), rel));
}

/** A name for all that its visitors get, wherever it lies. */
export function contentOf({ site }: Pick<ListedPage, 'site'>): string {
  const hashes = [...site.files.values(), ...site.media.values()].sort();
  return createHash('sha256').update(hashes.join()).digest('hex');
}
