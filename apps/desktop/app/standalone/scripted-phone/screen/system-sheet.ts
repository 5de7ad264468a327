// What the phone itself shows over the app: questions, pictures, a list to share with. One sheet at a time; the next waits.

export interface SystemSheet {
  title: string;
  text?: string;
  /** Between the words and the buttons. */
  body?: HTMLElement;
  /** From above to below. The last one is also what the back gesture does. */
  choices: readonly string[];
  /** A picture or film fills the screen. */
  full?: boolean;
}

let last: Promise<unknown> = Promise.resolve();

/** Answers the choice that was pressed. */
export function showSheet(sheet: SystemSheet): Promise<string> {
  const answer = last.then(() => ask(sheet));
  last = answer;
  return answer;
}

function ask({ title, text, body, choices, full = false }: SystemSheet): Promise<string> {
  const place = document.createElement('scripted-phone-sheet');
  const root = place.attachShadow({ mode: 'open' });
  const dialog = element('dialog', { className: full ? 'full' : '' });
  dialog.append(element('h1', { textContent: title }));
  if (text) dialog.append(element('p', { textContent: text }));
  if (body) dialog.append(body);
  const { promise, resolve } = Promise.withResolvers<string>();
  const buttons = element('div', {});
  for (const choice of choices)
    buttons.append(element('button', { type: 'button', textContent: choice, onclick: () => resolve(choice) }));
  dialog.append(buttons);
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    resolve(choices.at(-1)!);
  });
  // Keys that are pressed here aren't the app's.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  root.append(element('style', { textContent: LOOK }), dialog);
  document.documentElement.append(place);
  dialog.showModal();
  return promise.finally(() => {
    dialog.close();
    place.remove();
  });
}

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  facts: Partial<HTMLElementTagNameMap[Tag]>,
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), facts);
}

const LOOK = `
dialog { box-sizing: border-box; width: min(20rem, calc(100vw - 32px)); max-height: 92dvh; padding: 20px; border: 0;
  border-radius: 20px; color: light-dark(#16181d, #f2f3f5); background: light-dark(#fbfbfd, #24262c);
  font: 15px/1.45 system-ui, sans-serif; text-align: center; box-shadow: 0 16px 48px #0006; color-scheme: light dark }
dialog::backdrop { background: #0007 }
h1 { margin: 0; font-size: 17px }
p { margin: 6px 0 0; white-space: pre-line; overflow-wrap: anywhere }
div { display: grid; gap: 8px; margin-top: 16px }
button { min-height: 44px; border: 0; border-radius: 12px; color: inherit; background: light-dark(#e9eaf0, #383b44);
  font: inherit; font-weight: 600 }
button:focus-visible { outline: 2px solid #4c7df0; outline-offset: 2px }
img, video, iframe { display: block; max-width: 100%; max-height: 66dvh; margin: 12px auto 0; border: 0; border-radius: 8px;
  object-fit: contain }
dialog.full { width: 100vw; max-width: none; height: 100dvh; max-height: none; border-radius: 0; color: #fff; background: #000 }
dialog.full div { grid-auto-flow: column }
dialog.full button { background: #333 }`;
