// A browser that translates the page moves its nodes. The screens' framework then removes and inserts next to nodes
// that are no longer where it left them, which would throw and take the whole app down.
import { createLogger } from '../log/logger.ts';

/** Such calls do nothing from now on. Once per page. */
export function installTranslateSafeDom(): void {
  if (typeof Node === 'undefined' || isInstalled) return;
  isInstalled = true;
  const { removeChild, insertBefore } = Node.prototype;

  Node.prototype.removeChild = function <T extends Node>(this: Node, child: T): T {
    if (child instanceof Node && child.parentNode !== this) {
      warnOnce('removeChild');
      return child;
    }
    return removeChild.call(this, child) as T;
  };
  Node.prototype.insertBefore = function <T extends Node>(this: Node, node: T, reference: Node | null): T {
    if (reference instanceof Node && reference.parentNode !== this) {
      warnOnce('insertBefore');
      return node;
    }
    return insertBefore.call(this, node, reference) as T;
  };
}

const log = createLogger('boot');
const warned = new Set<string>();
let isInstalled = false;

function warnOnce(call: string): void {
  if (warned.has(call)) return;
  warned.add(call);
  log.warn(`[translate-safe-dom] ${call}: the node was moved by something else; the call is passed over`);
}
