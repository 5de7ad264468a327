/**
 * Games, simulations and interactive blocks that come into the open page: by an undo, from somebody else, or from Vyr.
 * Scripts run by themselves only while the page is parsed, so theirs are started here, once for each object.
 */
import { onElementsAdded, whenParsed } from '../hygiene/page-watch.ts';

const STAGE = '[data-lx-stage]';

export function installPlayedArrivals(): void {
  const started = new WeakSet<Element>();
  whenParsed(() => {
    for (const object of document.querySelectorAll(STAGE)) started.add(object);
  });
  onElementsAdded((el) => {
    const objects = [...(el.matches(STAGE) ? [el] : []), ...el.querySelectorAll(STAGE)];
    for (const object of objects) {
      if (started.has(object)) continue;
      started.add(object);
      reviveScripts(object);
    }
  });
}

/** A script that was put in as markup runs when a new one takes its place. */
export function reviveScripts(root: Element): void {
  for (const dead of root.querySelectorAll('script')) {
    const script = document.createElement('script');
    for (const { name, value } of dead.attributes) script.setAttribute(name, value);
    // Those from files run in their order.
    script.async = false;
    script.text = dead.text;
    dead.replaceWith(script);
  }
}
