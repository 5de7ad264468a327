// Markup that stands for one element.

/** The one element that the markup stands for, not yet in any page; null when it is none or several. */
export function oneElement(doc: Document, html: string): Element | null {
  const template = doc.createElement('template');
  template.innerHTML = html;
  const { content } = template;
  return content.childElementCount === 1 ? content.firstElementChild : null;
}
