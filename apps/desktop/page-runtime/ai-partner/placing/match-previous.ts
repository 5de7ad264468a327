/** What Vyr puts into a page looks like what stands there already. */

const LOOKS_BACK = 6;

/** Copies class and style of the nearest earlier element of its kind, where the new one has none. */
export function matchPrevious(el: Element): void {
  const like = previousLike(el);
  if (!like) return;
  for (const name of ['class', 'style']) {
    const value = like.getAttribute(name);
    if (value && !el.hasAttribute(name)) el.setAttribute(name, value);
  }
}

/** Whether it has a border or a painted ground: such a block is special, and not how others look. */
export function isFramed(el: Element): boolean {
  const style = getComputedStyle(el);
  const hasBorder = ['top', 'right', 'bottom', 'left'].some(
    (side) =>
      Number.parseFloat(style.getPropertyValue(`border-${side}-width`)) > 0 &&
      style.getPropertyValue(`border-${side}-style`) !== 'none',
  );
  const ground = style.backgroundColor;
  const isPainted = ground !== '' && ground !== 'transparent' && !/^rgba\(.*,\s*0(?:\.0+)?\)$/.test(ground);
  return hasBorder || isPainted || (style.backgroundImage !== '' && style.backgroundImage !== 'none');
}

function previousLike(el: Element): Element | null {
  const reach = /^H[1-6]$/.test(el.tagName) ? Number.POSITIVE_INFINITY : LOOKS_BACK;
  let seen = 0;
  for (let at = el.previousElementSibling; at; at = at.previousElementSibling) {
    if (++seen > reach) return null;
    if (at.tagName === el.tagName && !isFramed(at)) return at;
  }
  if (el.localName !== 'li') return null;
  let list = el.parentElement?.previousElementSibling ?? null;
  for (let looked = 0; list && looked < LOOKS_BACK; looked++, list = list.previousElementSibling) {
    if (!list.matches('ol, ul')) continue;
    return list.lastElementChild?.localName === 'li' ? list.lastElementChild : null;
  }
  return null;
}
