/**
 * A page's own observers hear of a letter before this runtime does, and may draw at once: a table of contents, a chart. What they change
 * is known for that when it happens.
 */
import { textEditing } from '../neighbours/text-editing.ts';
import { __isVeskaruneCallSite } from './page-listeners.ts';

/** Must run before the page's own scripts. */
export function installPageObservers(): void {
  const Watcher = window.MutationObserver;
  window.MutationObserver = class extends Watcher {
    constructor(changed: MutationCallback) {
      const isPages = typeof changed === 'function' && !__isVeskaruneCallSite();
      super(isPages ? (...told) => textEditing.passOver(() => changed.apply(told[1], told)) : changed);
    }
  };
}
