/** The text of a code block; every break is "\n". */
export function codeOf(el: Element): string {
  let text = '';
  for (const node of el.childNodes) {
    if (node.nodeName === 'BR') text += '\n';
    else text += node instanceof Element ? codeOf(node) : (node.nodeValue ?? '');
  }
  return el.localName === 'pre' ? text.replace(/\n$/, '') : text;
}
