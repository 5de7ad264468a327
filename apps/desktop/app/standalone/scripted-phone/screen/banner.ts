// A notification, above whatever the app shows. It takes no keyboard, and goes when it is pressed or wiped away.
import { element } from './system-sheet.ts';

/**
 * Describes a notification and shows it as a banner over the app until the person reacts. Pressing
 * the text or one of the action buttons settles the promise with that address, and the button for
 * later settles it with null. The element then removes itself, so the caller has nothing to clean
 * up.
 */
export interface PhonePush {
  id: number;
  title: string;
  body: string;
  url: string;
  actions: { title: string; url: string }[];
}

/** Answers the address that was pressed; null when it was put away. */
export function showBanner({ title, body, url, actions }: PhonePush): Promise<string | null> {
  const place = document.createElement('scripted-phone-banner');
  // A manual popover isn't closed by Escape or a press elsewhere, which would leave the promise
  // open for good. It also lies in the top layer, above the app, without making the page inert.
  place.popover = 'manual';
  // The shadow root keeps the banner's plain button and div rules from reaching the app's
  // elements.
  const root = place.attachShadow({ mode: 'open' });
  const { promise, resolve } = Promise.withResolvers<string | null>();
  const told = element('button', { type: 'button', className: 'told', onclick: () => resolve(url) });
  told.append(element('strong', { textContent: title }), element('span', { textContent: body }));
  const buttons = element('div', {});
  for (const action of actions) {
    const press = (): void => resolve(action.url);
    buttons.append(element('button', { type: 'button', textContent: action.title, onclick: press }));
  }
  const away = element('button', { type: 'button', textContent: 'Not now', onclick: () => resolve(null) });
  buttons.append(away);
  root.append(element('style', { textContent: LOOK }), told, buttons);
  document.documentElement.append(place);
  // Must come after the append, since showing a popover that isn't in the document throws.
  place.showPopover();
  return promise.finally(() => place.remove());
}

const LOOK = `
:host { box-sizing: border-box; position: fixed; inset: 8px 8px auto; width: auto; margin: 0 auto; max-width: 26rem; padding: 12px;
  border: 0; border-radius: 20px; color: light-dark(#16181d, #f2f3f5); background: light-dark(#f6f6f9f2, #2b2d34f2);
  font: 15px/1.4 system-ui, sans-serif; box-shadow: 0 8px 32px #0005; color-scheme: light dark }
button { min-height: 36px; border: 0; border-radius: 10px; color: inherit; background: light-dark(#e4e5ec, #41444e);
  font: inherit }
button:focus-visible { outline: 2px solid #4c7df0; outline-offset: 2px }
.told { display: grid; width: 100%; background: none; text-align: start; overflow-wrap: anywhere }
div { display: grid; grid-auto-flow: column; gap: 8px; margin-top: 8px }`;
