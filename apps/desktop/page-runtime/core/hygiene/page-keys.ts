/**
 * Many pages listen for keys: a presentation turns its slide with the space bar, a manual opens its search with "/". The
 * keys with which a person writes in the page are theirs, and the page's own scripts don't hear of them.
 */
import { elementOf } from '../frame/runtime-chrome.ts';
import { playOwns } from '../locks/play-objects.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { __isVeskaruneCallSite } from './page-listeners.ts';

/** Must run before the page's own scripts. */
export function installPageKeys(): void {
  const proto = EventTarget.prototype;
  const { addEventListener, removeEventListener } = proto;
  proto.addEventListener = function (this: EventTarget, ...args: Parameters<typeof addEventListener>) {
    if (KEY_EVENTS.includes(args[0]) && args[1] && !__isVeskaruneCallSite()) args[1] = besideWriting(args[1]);
    return Reflect.apply(addEventListener, this, args);
  } as typeof addEventListener;
  proto.removeEventListener = function (this: EventTarget, ...args: Parameters<typeof removeEventListener>) {
    if (KEY_EVENTS.includes(args[0]) && args[1]) {
      const quiet = quieted.get(args[1]);
      if (quiet) Reflect.apply(removeEventListener, this, [args[0], quiet, args[2]]);
    }
    return Reflect.apply(removeEventListener, this, args);
  } as typeof removeEventListener;
  for (const holder of [window, Document.prototype, HTMLElement.prototype]) {
    for (const type of KEY_EVENTS) watchProperty(holder, `on${type}`);
  }
}

const KEY_EVENTS = ['keydown', 'keypress', 'keyup'];

const quieted = new WeakMap<object, EventListener>();

/** The listener, deaf to what is being written. The same one gives the same again, so that it is registered once. */
function besideWriting(listener: EventListenerOrEventListenerObject): EventListener {
  const known = quieted.get(listener);
  if (known) return known;
  const quiet = function (this: unknown, event: Event): unknown {
    if (isWriting(event as KeyboardEvent)) return undefined;
    return typeof listener === 'function' ? listener.call(this, event) : listener.handleEvent(event);
  };
  quieted.set(listener, quiet);
  return quiet;
}

/** `document.onkeydown = …` is a listener, too. */
function watchProperty(holder: object, name: string): void {
  const property = Object.getOwnPropertyDescriptor(holder, name);
  if (!property?.set || !property.configurable) return;
  const given = new WeakMap<object, unknown>();
  Object.defineProperty(holder, name, {
    ...property,
    get(this: object) {
      return given.get(this) ?? property.get!.call(this);
    },
    set(this: object, listener: unknown) {
      const isListener = typeof listener === 'function';
      if (isListener) given.set(this, listener);
      else given.delete(this);
      property.set!.call(this, isListener ? besideWriting(listener as EventListener) : listener);
    },
  });
}

function isWriting(event: KeyboardEvent): boolean {
  const typing = textEditing.editingElement();
  const target = elementOf(event.target);
  if (!typing || !target || target.closest('input, textarea, select') || playOwns(event)) return false;
  // The first letter on a selected element opens it: then the key was still the page's.
  return typing.contains(target) || target === document.body;
}
