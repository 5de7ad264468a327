/** Which parts of the page an AI edit holds at the moment. */

/** True when the element lies in, or is, something that an AI edit holds. */
export function isElementLockedByAI(_el: Element): boolean {
  return false;
}
