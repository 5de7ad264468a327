/**
 * Which elements the page's own scripts made clickable. The registration of listeners is watched for that; what the
 * runtime registers itself does not count, and is told apart by the script that calls.
 */

/** Whether a script of the page listens for clicks on this element. */
export function hasPageClickListener(el: Element): boolean {
  return clickable.has(el);
}

/** Must run before the page's own scripts. */
export function installPageListenerWatch(): void {
  const proto = EventTarget.prototype;
  const { addEventListener } = proto;
  proto.addEventListener = function (this: EventTarget, ...args: Parameters<typeof addEventListener>) {
    if (args[0] === 'click' && this instanceof Element && !clickable.has(this) && !__isVeskaruneCallSite()) {
      clickable.add(this);
    }
    return Reflect.apply(addEventListener, this, args);
  } as typeof addEventListener;
}

/** Whether the current call comes from the runtime's own script. */
export function __isVeskaruneCallSite(): boolean {
  try {
    return callersIn(new Error().stack ?? '').some((line) =>
      RUNTIME_SCRIPTS.some((name) => line.includes(name)),
    );
  } catch {
    return false;
  }
}

/** The lines of a call stack that stand for the callers of the listener registration. */
export function callersIn(stack: string): string[] {
  const lines = stack.split('\n');
  const registration = lines.findLastIndex((line) => line.includes('addEventListener'));
  if (registration >= 0) return lines.slice(registration + 1);
  return lines.slice(/^\w*Error\b/.test(lines[0] ?? '') ? 3 : 2);
}

const RUNTIME_SCRIPTS = ['iframe-preload.js'];

const clickable = new WeakSet<Element>();
