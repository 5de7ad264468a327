// Lets a piece stand in a state that only a pointer or a key could bring it into: `data-show="hover"` looks like a piece
// under the pointer.

const STATES: Record<string, string> = {
  ':hover': '[data-show~="hover"]',
  ':active': '[data-show~="pressed"]',
  ':focus-visible': '[data-show~="focus"]',
  ':focus-within': '[data-show~="focus"]',
  ':focus': '[data-show~="focus"]',
};
const STATE = /:(?:hover|active|focus-visible|focus-within|focus)(?![\w-])/g;

/** Repeats each rule of a state for the elements that show it. Gives the function that takes the rules out again. */
export function showStates(): () => void {
  const copy = document.createElement('style');
  // The sheets of fonts come from elsewhere, and nobody may read them.
  const own = [...document.styleSheets].filter(({ href }) => !href || href.startsWith(location.origin));
  const rules = own.flatMap((sheet) => [...sheet.cssRules]);
  copy.textContent = rules
    .filter((rule) => rule instanceof CSSStyleRule)
    .filter(({ selectorText }) => selectorText.search(STATE) >= 0)
    .map(({ selectorText, style }) => {
      const selector = selectorText.replace(STATE, (state) => STATES[state]!);
      return `${selector} { ${style.cssText} }`;
    })
    .join('\n');
  document.head.append(copy);
  return () => copy.remove();
}
