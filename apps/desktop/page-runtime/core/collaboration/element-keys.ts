/** Finds an element again in another version of the page. */

export type KeyOf = (el: Element) => string | null;
export type FindByKey = (root: ParentNode, key: string) => Element | null;

/** The key of the page's body, which is there in every version. */
export const BODY = 'body';

/**
 * An element's key is its id in the first of these attributes that holds one, else "#" and its `id` attribute. `find`
 * takes a key to the element under a root; what cannot be found is null.
 */
export function elementKeyFns(idAttrs: readonly string[]): { keyOf: KeyOf; find: FindByKey } {
  return {
    keyOf(el) {
      for (const name of idAttrs) {
        const id = el.getAttribute(name);
        if (id) return id;
      }
      return el.id ? `#${el.id}` : null;
    },
    find(root, key) {
      try {
        if (key.startsWith('#')) return root.querySelector(`[id="${CSS.escape(key.slice(1))}"]`);
        const value = CSS.escape(key);
        return root.querySelector(idAttrs.map((name) => `[${name}="${value}"]`).join(','));
      } catch {
        return null;
      }
    },
  };
}
