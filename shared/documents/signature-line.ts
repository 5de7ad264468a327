/**
 * Signature lines of a document: a place to sign with the role of who signs there, and afterwards the mark, the name and
 * the record of the signing.
 *
 *   <figure data-lx-signature data-lx-signature-role="Tenant" …>
 *     <div data-lx-signature-mark></div>
 *     <figcaption><span data-lx-signature-name>Tenant</span><span data-lx-signature-below>Signature</span></figcaption>
 *   </figure>
 *
 * They are built through a small adapter, so that the same code serves a page that is open and parsed markup.
 */

export const SIGNATURE_ATTR = 'data-lx-signature';
export const SIGNATURE_ROLE_ATTR = 'data-lx-signature-role';
export const SIGNATURE_MARK_ATTR = 'data-lx-signature-mark';
export const SIGNATURE_NAME_ATTR = 'data-lx-signature-name';
/** The line below the name, when the line has a role. */
export const SIGNATURE_BELOW_ATTR = 'data-lx-signature-below';

/** What only a signed line carries: the record's id, the time, how the mark was made, and what was signed. */
export const SIGNED_ATTRS = {
  id: 'data-lx-signature-id',
  at: 'data-lx-signed-at',
  method: 'data-lx-signature-method',
  document: 'data-lx-signature-doc',
} as const;

/** The box that a mark is fitted into, in the units of its drawing; a typed one is drawn at twice the size. */
export const SIGN_W = 320;
export const SIGN_H = 100;

const LONGEST_ROLE = 80;

/** What the builder needs of a document. */
export interface SignatureWriter<E> {
  createElement(tag: string): E;
  setAttribute(el: E, name: string, value: string): void;
  setText(el: E, text: string): void;
  append(parent: E, ...children: E[]): void;
}

/** An unsigned line. `word` is the translated word for a signature. */
export function buildSignatureBlockWith<E>(write: SignatureWriter<E>, role: string, word: string): E {
  const make = (tag: string, attributes: Record<string, string>, text = ''): E => {
    const el = write.createElement(tag);
    for (const [name, value] of Object.entries(attributes)) write.setAttribute(el, name, value);
    if (text) write.setText(el, text);
    return el;
  };
  const who = cleanRole(role);
  const figure = make('figure', {
    [SIGNATURE_ATTR]: '',
    'data-lx-element': 'signature',
    'data-lx-object': '',
    contenteditable: 'false',
    ...(who ? { [SIGNATURE_ROLE_ATTR]: who } : {}),
    style: STYLES.figure,
  });
  const mark = make('div', { [SIGNATURE_MARK_ATTR]: '', style: STYLES.mark });
  const caption = make('figcaption', { style: STYLES.caption });
  write.append(caption, make('span', { [SIGNATURE_NAME_ATTR]: '', style: STYLES.name }, who || word));
  if (who) write.append(caption, make('span', { [SIGNATURE_BELOW_ATTR]: '', style: STYLES.below }, word));
  write.append(figure, mark, caption);
  return figure;
}

/** One line of text, at most 80 characters, without what would show it as another one. */
export function cleanRole(role: string): string {
  return role
    .replace(/[\p{Cc}\s]+/gu, ' ')
    .replace(/[\u200b-\u200f\u202a-\u202e\u2066-\u2069]/g, '')
    .trim()
    .slice(0, LONGEST_ROLE)
    .trim();
}

const STYLES = {
  figure: 'width: 20em; max-width: 100%; margin: 2em 0 1.25em;',
  mark: 'height: 5.5em; overflow: hidden; border-bottom: 1px solid #9aa29d;',
  caption: 'margin: 0.4em 0 0; font-size: 0.85em; line-height: 1.4; text-align: start;',
  name: 'display: block; color: var(--lx-doc-ink); font-weight: 600;',
  below: 'display: block; opacity: 0.7;',
} as const;
