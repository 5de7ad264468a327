// Small pieces of the player's document. Whatever comes from a script is only ever set as text.

export function make(tag: string, className = '', ...content: (Node | string)[]): HTMLElement {
  const el = document.createElement(tag);
  if (className) el.className = className;
  el.append(...content);
  return el;
}

/** Markup that was checked before, as a drawing. */
export function drawing(markup: string): SVGSVGElement | null {
  const template = document.createElement('template');
  template.innerHTML = markup;
  const svg = template.content.firstElementChild;
  return svg instanceof SVGSVGElement ? svg : null;
}

export function textOf(value: unknown): string {
  if (typeof value === 'string') return value.trim();
  const { text } = Object(value) as { text?: unknown };
  return typeof text === 'string' ? text.trim() : '';
}
