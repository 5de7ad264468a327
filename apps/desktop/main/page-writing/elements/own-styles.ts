// The styles of a written element apply to it and to what it holds, never to the page around it.
import postcss from 'postcss';
import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';
import type { Element } from '../source/page-tree.ts';

/**
 * Each selector is held to the root's own class. What speaks of the page (`html`, `body`, `:root`) means the root. Throws
 * when the styles don't parse.
 */
export function confineStyles(css: string, root: Element): string {
  const sheet = postcss.parse(css);
  const classes = (root.attribs.class ?? '').split(/\s+/).filter(Boolean);
  const own = classes.find((name) => /^lx-el-/i.test(name))!;
  sheet.walkAtRules(/^(?:import|page|charset|namespace)$/i, (rule) => void rule.remove());
  sheet.walkRules((rule) => {
    const { parent } = rule;
    // Steps of an animation have no elements, and a rule in a rule is held by that one.
    if (parent?.type === 'rule') return;
    if (parent?.type === 'atrule' && /keyframes$/i.test((parent as postcss.AtRule).name)) return;
    const held = rule.selectors.flatMap((selector) => confined(selector, own, root, classes));
    rule.selectors = [...new Set(held)];
  });
  return sheet.toString();
}

/** A page that displays everything it has doesn't show the element's code as text. */
export function ownCodeHidden(markup: string): string {
  const tags = new TagReader(markup);
  let [kept, from] = ['', 0];
  while (tags.next()) {
    if (tags.kind !== 'open' || (tags.name !== 'style' && tags.name !== 'script')) continue;
    const style = attributeSpans(markup, tags.nameEnd).find(({ name }) => name === 'style');
    if (style && /display\s*:\s*none/i.test(attributeText(markup, style))) continue;
    kept += `${markup.slice(from, tags.nameEnd)} style="display:none"`;
    from = tags.nameEnd;
  }
  return kept + markup.slice(from);
}

const PAGE_ITSELF = /^(?:html|body|:root|:host)(?![\w-])/i;
const COMBINATOR = /^\s*[>+~]\s*|^\s+/;

function confined(selector: string, own: string, root: Element, classes: string[]): string[] {
  let rest = selector.trim();
  const page = PAGE_ITSELF.exec(rest);
  if (page) {
    // "html body.dark .card" speaks of the page twice.
    let more = '';
    for (let found: RegExpExecArray | null = page; found; found = PAGE_ITSELF.exec(rest)) {
      rest = rest.slice(found[0].length);
      const compound = compoundOf(rest);
      more += compound;
      rest = rest.slice(compound.length);
      const gap = COMBINATOR.exec(rest);
      if (!gap) return [`.${own}${more}${rest}`];
      if (!PAGE_ITSELF.test(rest.slice(gap[0].length))) {
        const inner = rest.slice(gap[0].length);
        return [`.${own}${more}${rest}`, ...(more ? [] : asRoot(inner, own, root, classes))];
      }
      rest = rest.slice(gap[0].length);
    }
  }
  if (new RegExp(`\\.${own}(?![\\w-])`).test(compoundOf(rest))) return [rest];
  return [`.${own} ${rest}`, ...asRoot(rest, own, root, classes)];
}

/** The same selector with the root as its first element, if that can be. */
function asRoot(selector: string, own: string, root: Element, classes: string[]): string[] {
  const compound = compoundOf(selector);
  const [name = ''] = /^(?:\*|[a-z][\w-]*)/i.exec(compound) ?? [];
  const isNamed = !name || name === '*' || name.toLowerCase() === root.name;
  const hasAll = [...compound.matchAll(/\.(-?[_a-z][\w-]*)/gi)].every(([, one]) => classes.includes(one!));
  if (!isNamed || !hasAll || !compound || /^[>+~]/.test(selector)) return [];
  return [`${name}.${own}${selector.slice(name.length)}`];
}

/** Up to the first space or combinator that stands outside brackets. */
function compoundOf(selector: string): string {
  return /^(?:\[[^\]]*\]|\((?:[^()]|\([^()]*\))*\)|[^\s>+~[(])*/.exec(selector)![0];
}
