// A preview is drawn in a closed frame, whose requests the program refuses: nothing tells them from those of a stranger's page.
// So the styles that the page links, and the Latin letters of its typefaces, are written into it before.
import { dataAddressOf } from '../../core/host/data-address.ts';

/** `origin` is where the service answers; empty for this window's own. What can't be had stays a link. */
export async function selfContained(html: string, origin = ''): Promise<string> {
  const links = [...html.matchAll(LINK)].flatMap(([tag]) => {
    const address = /\bhref=["']?([^"'\s>]+)/i.exec(tag)?.[1] ?? '';
    const path = address.startsWith(`${origin}/`) ? address.slice(origin.length) : address;
    return /\brel=["']?stylesheet/i.test(tag) && OWN_FILE.test(path) ? [{ tag, path }] : [];
  });
  const styles = await Promise.all(links.map(({ path }) => styleAt(path, origin)));
  const families = familiesIn(html + styles.join('\n').replace(FONT_FACE, ''));
  const whole = await Promise.all(styles.map((css) => css && withLetters(css, families, origin)));
  return links.reduce((page, { tag }, at) => {
    const css = whole[at];
    return css ? page.replace(tag, () => `<style>${css.replace(/<\/(style)/gi, '<\\/$1')}</style>`) : page;
  }, html);
}

const LINK = /<link\b[^>]*>/gi;
const OWN_FILE = /^\/static\/[\w./-]+(?:\?[\w=&.-]*)?$/;
const IMPORT = /@import\s+(?:url\(\s*)?["']?([^"')\s;]+)["']?\s*\)?[^;]*;/g;
const FONT_FACE = /@font-face\s*\{[^}]*\}/g;
const LATIN = /url\(\s*["']?([^"')]*-latin-(?!ext)[^"')]*)["']?\s*\)/;

const files = new Map<string, Promise<Blob | null>>();

/** With the styles that it imports, and addresses that don't depend on where it lies. */
async function styleAt(path: string, origin: string, depth = 0): Promise<string> {
  const css = await (await fileAt(path, origin))?.text();
  if (!css || depth > 2) return '';
  const base = `https://x${path}`;
  const placed = css.replace(
    /url\(\s*["']?(?!data:|https?:|\/)([^"')]+)["']?\s*\)/g,
    (_all, file: string) => `url(${new URL(file, base).pathname})`,
  );
  const imports = [...placed.matchAll(IMPORT)].map(([rule, file = '']) => ({
    rule,
    path: new URL(file, base).pathname,
  }));
  const texts = await Promise.all(imports.map((one) => styleAt(one.path, origin, depth + 1)));
  return imports.reduce((text, { rule }, at) => text.replace(rule, () => texts[at]!), placed);
}

/** Of the typefaces that the page names, the plain letters; the others are left out. */
async function withLetters(css: string, families: (name: string) => boolean, origin: string): Promise<string> {
  const rules = [...css.matchAll(FONT_FACE)].map(([rule]) => rule);
  const written = await Promise.all(
    rules.map(async (rule) => {
      const file = LATIN.exec(rule);
      const family = /font-family:\s*["']?([^"';]+)/.exec(rule)?.[1]?.trim();
      const letters = file && family && families(family) ? await fileAt(file[1]!, origin) : null;
      return letters ? rule.replace(file![0], `url(${await dataAddressOf(letters)})`) : '';
    }),
  );
  return rules.reduce((text, rule, at) => text.replace(rule, () => written[at]!), css);
}

function familiesIn(text: string): (name: string) => boolean {
  return (name) => text.includes(name);
}

function fileAt(path: string, origin: string): Promise<Blob | null> {
  const address = origin + path;
  const known = files.get(address);
  if (known) return known;
  const file = fetch(address).then(
    (answer) => (answer.ok ? answer.blob() : null),
    () => null,
  );
  files.set(address, file);
  void file.then((found) => found ?? files.delete(address));
  return file;
}
