// A kit in other colours or typefaces. Both are the values of a few variables at the top of its styles, so that a preview and a
// page change alike. Only what the kit offers gets there, or a colour of six digits, which is made readable.
import { contrastRatio } from '#shared/documents/doc-themes.ts';
import { hexOf, readHex, type Triple } from '#shared/page/hex-colour.ts';
import type { KitThemeOptions, ThemeChoice } from '#shared/service/designs.ts';
import type { KitSeed } from './start-page.ts';

export interface KitLook {
  ground: string;
  ink: string;
  primary: string;
  accent: string;
  display: string;
  body: string;
}

type Colours = Pick<KitLook, 'ground' | 'ink' | 'primary' | 'accent'>;

/** The looks that a kit can have beside its own. */
export interface KitLooks {
  /** What a colour of the person's own becomes: the strong colour on the page, or the page itself. */
  lead: 'primary' | 'ground';
  colours: (Colours & { id: string })[];
  /** `width` says how wide titles and texts run, compared with the kit's own typefaces. */
  fonts: (Pick<KitLook, 'display' | 'body'> & { id: string; width: [number, number] })[];
}

export interface ThemedKit {
  look: KitLook;
  looks: KitLooks;
  seed: KitSeed;
}

export function themeOptions({ look, looks }: ThemedKit): KitThemeOptions {
  return {
    colours: [{ ...look, id: 'default' }, ...looks.colours].map(({ id, ground, ink, primary, accent }) => ({
      id,
      swatch: looks.lead === 'ground' ? ground : primary,
      swatches: [ground, ink, primary, accent],
    })),
    fonts: [{ ...look, id: 'default' }, ...looks.fonts].map(({ id, display, body }) => ({
      id,
      display: firstFamily(display),
      body: firstFamily(body),
      stacks: [display, body],
      query: '',
    })),
  };
}

/** The kit as it was chosen. An option that it doesn't have changes nothing. */
export function themedSeed(kit: ThemedKit, choice: unknown): KitSeed {
  const { colour, font } = (choice ?? {}) as Record<keyof ThemeChoice, unknown>;
  const colours = coloursOf(kit, colour);
  const fonts = kit.looks.fonts.find(({ id }) => id === font);
  if (!colours && !fonts) return kit.seed;
  const { ground, ink, primary, accent } = colours ?? kit.look;
  const { display, body } = fonts ?? kit.look;
  const variables = Object.entries({ ground, ink, primary, accent, display, body });
  const root = `:root {\n${variables.map(([name, value]) => `  --${name}: ${value};\n`).join('')}}`;
  const faces = Object.entries(kit.seed.faces).map(([face, html]) => {
    const looking = html.replace(/:root \{[^}]*\}/, () => root);
    return [face, fonts ? withRoomFor(looking, fonts.width) : looking];
  });
  return { ...kit.seed, faces: Object.fromEntries(faces) };
}

function coloursOf({ look, looks }: ThemedKit, wanted: unknown): Colours | undefined {
  const offered = looks.colours.find(({ id }) => id === wanted);
  if (offered || typeof wanted !== 'string' || !/^#[\da-f]{6}$/i.test(wanted)) return offered;
  if (looks.lead === 'primary') {
    const primary = readableOn(wanted, look.ground, look.ink);
    return { ...look, primary, accent: looks.colours.length > 0 ? tintLike(look, primary) : look.accent };
  }
  const ground = readableOn(wanted, look.ink, '#ffffff');
  return { ...look, ground, primary: mix(wanted, '#0c0a10', 0.8), accent: mix(ground, '#ffffff', 0.82) };
}

/** An accent that was a pale tint of the strong colour is one of the new colour; any other stays. */
function tintLike(look: KitLook, primary: string): string {
  const tint = mix(look.primary, look.ground, TINT);
  return contrastRatio(tint, look.accent) < 1.06 ? mix(primary, look.ground, TINT) : look.accent;
}

/** The colour, mixed with another one until it stands out enough. */
function readableOn(colour: string, surface: string, towards: string): string {
  for (let way = 0; way < 1; way += 0.05) {
    const mixed = mix(colour, towards, way);
    if (contrastRatio(mixed, surface) >= LEAST_CONTRAST) return mixed;
  }
  return towards;
}

const TINT = 0.86;
/** Quieter words on the same ground must still be readable. */
const LEAST_CONTRAST = 5.6;

function mix(from: string, to: string, way: number): string {
  const [a, b] = [readHex(from).colour, readHex(to).colour];
  return hexOf(a.map((part, at) => part + (b[at]! - part) * way) as Triple);
}

/** Wider letters have less room. */
function withRoomFor(html: string, [titles, texts]: readonly [number, number]): string {
  return html.replace(/<(\w+) data-lx-sk [^>]*--sk-w:([\d.]+)/g, (tag, name: string, letters: string) => {
    const wide = /^h\d$/.test(name) ? titles : texts;
    return tag.slice(0, -letters.length) + Math.round((Number(letters) / wide) * 10) / 10;
  });
}

function firstFamily(stack: string): string {
  return stack.split(',')[0]!.trim().replaceAll('"', '');
}
