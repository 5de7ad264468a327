// Markup read where nothing of it runs or loads.

/** Its `content` are the markup's nodes, for looking at and for copies of pages. */
export function inertTemplate(html: string): HTMLTemplateElement {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template;
}

/** What a text with character references, such as "&amp;", says. */
export function referencesRead(text: string): string {
  const holder = document.createElement('textarea');
  holder.innerHTML = text;
  return holder.textContent ?? '';
}

export function inertDocument(): Document {
  return document.implementation.createHTMLDocument();
}
