// The designs of the service: those that come with the program, and new ones that wait until the staff have looked at them. People
// can choose what the staff offer; what is taken back stays on the pages that wear it.
import type { KitAxis } from '#shared/service/admin/template-kits.ts';
import { themedSeed } from '../../../desktop/main/design-kits/kit-theme.ts';
import {
  type KitStock,
  type ShippedKit,
  shippedKit,
  shippedKits,
} from '../../../desktop/main/design-kits/shipped-kits.ts';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { type Touched, touchedOf } from '../touched.ts';

/** A shipped design in one of its other looks, under a name of its own. */
interface NewKit {
  slug: string;
  name: string;
  like: string;
  colour: string;
  font: string;
  palette: string;
  /** Where it was ordered otherwise than it turned out. */
  brief?: Partial<Record<KitAxis, string>>;
}

const NEW_KITS: readonly NewKit[] = [
  {
    slug: 'lighthouse',
    name: 'Lighthouse',
    like: 'report',
    colour: 'red',
    font: 'serif',
    palette: 'white and signal red',
  },
  {
    slug: 'fairground',
    name: 'Fairground',
    like: 'poster',
    colour: 'sun',
    font: 'typed',
    palette: 'sunny yellow and night blue',
    brief: { audience: 'child', density: 'balanced' },
  },
];

export interface ReviewedKit {
  kit: ShippedKit;
  /** What it was ordered to be. */
  brief: Record<KitAxis, string>;
  /** "waiting": nobody has decided about it. */
  state: 'on' | 'off' | 'waiting';
}

export class KitReview implements KitStock {
  readonly #touched: Touched;
  #new: Promise<ShippedKit[]> | undefined;

  constructor(touched: Touched) {
    this.#touched = touched;
  }

  async all(): Promise<ReviewedKit[]> {
    const shipped = await shippedKits();
    return [...shipped, ...(await this.#newKits())].map((kit) => {
      const { enabled = shipped.includes(kit) || null } = this.#touched.of(`template-kit/${kit.slug}`);
      const { register, audience, density, artDirection } = kit.facets;
      const ordered = NEW_KITS.find(({ slug }) => slug === kit.slug)?.brief;
      return {
        kit,
        brief: { register, audience, density, artDirection, ...ordered },
        state: enabled === null ? 'waiting' : enabled ? 'on' : 'off',
      };
    });
  }

  async offered(): Promise<ShippedKit[]> {
    return (await this.all()).filter(({ state }) => state === 'on').map(({ kit }) => kit);
  }

  /** No page is made of one that waits. */
  kit = async (slug: string): Promise<ShippedKit | null> => {
    const found = (await this.all()).find(({ kit }) => kit.slug === slug);
    return found && found.state !== 'waiting' ? found.kit : null;
  };

  /** The same, with those that wait: to be looked at. */
  readonly withWaiting: KitStock = {
    offered: () => this.offered(),
    kit: async (slug) => (await this.all()).find(({ kit }) => kit.slug === slug)?.kit ?? null,
  };

  /** False when there is no such design. */
  async offer(slug: string, enabled: boolean): Promise<boolean> {
    if (!(await this.withWaiting.kit(slug))) return false;
    this.#touched.change(`template-kit/${slug}`, { enabled });
    return true;
  }

  #newKits(): Promise<ShippedKit[]> {
    return (this.#new ??= Promise.all(NEW_KITS.map(make)));
  }
}

export const kitReviewOf = oneForEach((world: World) => new KitReview(touchedOf(world)));

async function make({ slug, name, like, colour, font, palette }: NewKit): Promise<ShippedKit> {
  const base = (await shippedKit(like))!;
  const own = <Look extends { id: string }>(looks: readonly Look[], id: string) => ({
    chosen: looks.find((look) => look.id === id)!,
    others: looks.filter((look) => look.id !== id),
  });
  const [colours, fonts] = [own(base.looks.colours, colour), own(base.looks.fonts, font)];
  const { slug: _, ...seed } = themedSeed(base, { colour, font });
  const faces = Object.entries(seed.faces).map(([face, html]) => [
    face,
    html.replaceAll(`-design="${like}"`, `-design="${slug}"`).replace(/<title>[^<]*/, `<title>${name}`),
  ]);
  const { ground, ink, primary, accent } = colours.chosen;
  const { display, body } = fonts.chosen;
  return {
    ...base,
    slug,
    name,
    facets: { ...base.facets, palette },
    look: { ground, ink, primary, accent, display, body },
    looks: { ...base.looks, colours: colours.others, fonts: [] },
    seed: { ...seed, slug, faces: Object.fromEntries(faces) },
  };
}
