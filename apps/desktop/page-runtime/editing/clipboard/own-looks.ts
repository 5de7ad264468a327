/**
 * A quiz, a timeline and the like bring their look along in a style of their own. When one is copied from page to page, that
 * stays, as long as it speaks of nothing but the object and loads nothing.
 */
const OBJECT = '[data-lx-object][class]';
const LOADS = /url|image|src\s*\(|@import|\\|fixed/i;

export function isOwnLook(style: Element): boolean {
  const object = style.localName === 'style' && style.parentElement?.matches(OBJECT) && style.parentElement;
  if (!object || LOADS.test(style.textContent)) return false;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style.textContent);
  return speaksOf(
    [...object.classList].map((name) => `.${CSS.escape(name)}`),
    sheet,
  );
}

function speaksOf(names: readonly string[], { cssRules }: CSSStyleSheet | CSSGroupingRule): boolean {
  return [...cssRules].every((rule) => {
    if (rule instanceof CSSStyleRule) return selectorsOf(rule).every((one) => begins(one, names));
    return rule instanceof CSSGroupingRule ? speaksOf(names, rule) : rule instanceof CSSKeyframesRule;
  });
}

/** What stands in brackets parts no selectors, and names nothing beside the object. */
function selectorsOf({ selectorText }: CSSStyleRule): string[] {
  let text = selectorText;
  for (let inner = ''; inner !== text; ) {
    inner = text;
    text = text.replace(/\([^()]*\)|\[[^\]]*\]/g, '');
  }
  return text.split(',').map((one) => one.trim());
}

function begins(selector: string, names: readonly string[]): boolean {
  return names.some((name) => selector.startsWith(name) && !OTHER.test(selector.slice(name.length)));
}

/** The name goes on, or something beside the object is meant. */
const OTHER = /^(?:[\w-]|[^\s>+~]*\s*[+~])/;
