// What people press, fill in and play on a page, as words on paper: boxes to tick, lines to write on, addresses to open.
import {
  SIGNATURE_ATTR,
  SIGNATURE_BELOW_ATTR,
  SIGNATURE_NAME_ATTR,
  SIGNED_ATTRS,
} from '#shared/documents/signature-line.ts';

export function writeControls(doc: Document): void {
  for (const control of doc.querySelectorAll('input, textarea, select')) writeControl(control);
  for (const player of doc.querySelectorAll(PLAYERS)) player.replaceWith(...addressOf(player));
  // Neighbours that are apart on the page stay apart in the text.
  for (const el of doc.querySelectorAll('a, button, label, [role="button"]')) {
    if (el.nextSibling instanceof Element || el.localName === 'label') el.after(' ');
  }
}

/** A place to sign, or the mark that was made there, above the name. */
export function writeSignatures(doc: Document): void {
  for (const line of doc.querySelectorAll(`figure[${SIGNATURE_ATTR}]`)) {
    const mark = line.querySelector('img');
    // The name stands below it.
    mark?.setAttribute('alt', '');
    if (mark && !mark.hasAttribute('width')) mark.setAttribute('width', '220');
    const isSigned = line.hasAttribute(SIGNED_ATTRS.id);
    const names = [...line.querySelectorAll(`[${SIGNATURE_NAME_ATTR}], [${SIGNATURE_BELOW_ATTR}]`)];
    const parts = [mark ?? (isSigned ? '' : LINE_TO_WRITE_ON), ...names.map((name) => name.textContent ?? '')];
    const paragraph = doc.createElement('p');
    paragraph.append(
      ...parts.filter(Boolean).flatMap((part, at) => (at ? [doc.createElement('br'), part] : [part])),
    );
    line.replaceWith(paragraph);
  }
}

const PLAYERS = '[data-veskarune-embed], video, audio, iframe, embed, object';
const LINE_TO_WRITE_ON = '_'.repeat(32);
/** Nobody reads a list of all countries on paper. */
const MOST_CHOICES = 12;

function writeControl(control: Element): void {
  const type = control.getAttribute('type')?.toLowerCase() ?? '';
  const options = [...control.querySelectorAll('option')].filter((option) => option.textContent?.trim());
  if (type === 'radio' || type === 'checkbox') tickBox(control);
  else if (type === 'hidden' || type === 'image') control.remove();
  else if (/^(?:submit|button|reset)$/.test(type)) control.replaceWith(control.getAttribute('value') ?? '');
  else if (options.length && options.length <= MOST_CHOICES) {
    const list = checkList(control.ownerDocument);
    for (const option of options) addRow(list, [option.textContent!.trim()], option.hasAttribute('selected'));
    control.replaceWith(list);
  } else {
    const written = control.localName === 'textarea' ? control.textContent : control.getAttribute('value');
    control.replaceWith(written?.trim() || LINE_TO_WRITE_ON);
  }
}

/** The answers of a question stand in one list. */
function tickBox(box: Element): void {
  const label = box.closest('label');
  const isChecked = box.hasAttribute('checked');
  if (!label) {
    box.replaceWith(isChecked ? '☑ ' : '☐ ');
    return;
  }
  box.remove();
  const before = label.previousElementSibling;
  const list = before?.matches(CHOICES) ? before : checkList(box.ownerDocument);
  if (list !== before) label.before(list);
  addRow(list, [...label.childNodes], isChecked);
  label.remove();
}

const CHOICES = 'ul[data-lx-list="check"][data-lxp-choices]';

function checkList(doc: Document): Element {
  const list = doc.createElement('ul');
  list.setAttribute('data-lx-list', 'check');
  list.setAttribute('data-lxp-choices', '');
  return list;
}

function addRow(list: Element, words: (Node | string)[], isChecked: boolean): void {
  const row = list.appendChild(list.ownerDocument.createElement('li'));
  row.append(...words);
  row.toggleAttribute('data-lx-checked', isChecked);
}

/** A player's name leads to what it plays, when that is on the web. */
function addressOf(player: Element): Node[] {
  const source =
    player.getAttribute('data-original-url') ??
    (player.getAttribute('src') ||
      player.querySelector('source')?.getAttribute('src') ||
      player.getAttribute('data') ||
      '');
  const isOnWeb = /^https?:/i.test(source);
  const name =
    (player.getAttribute('title') ?? player.getAttribute('aria-label') ?? player.textContent)?.trim() ||
    (isOnWeb ? URL.parse(source)?.hostname : /^[a-z]+:/i.test(source) ? '' : fileName(source));
  if (!name) return [];
  const words = player.ownerDocument.createElement(isOnWeb ? 'a' : 'span');
  words.textContent = name;
  if (isOnWeb) words.setAttribute('href', source);
  const line = player.ownerDocument.createElement('div');
  line.append(words);
  return [line];
}

function fileName(address: string): string {
  const name = address.split(/[?#]/)[0]!.split('/').at(-1)!;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
