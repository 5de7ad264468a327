// Terms and other texts of ours, written in a small markdown: headings, lists, rules, bold, italics and links.

/** As markup. Whoever puts it into a page draws it by `drawnCopy`. */
export function fallbackMarkdownToHtml(markdown: string): string {
  const blocks: string[] = [];
  let paragraph: string[] = [];
  let list: string[] = [];
  const closeParagraph = (): void => {
    if (paragraph.length > 0) blocks.push(`<p>${inline(paragraph.join(' '))}</p>`);
    paragraph = [];
  };
  const closeList = (): void => {
    if (list.length > 0) blocks.push(`<ul>${list.map((item) => `<li>${inline(item)}</li>`).join('')}</ul>`);
    list = [];
  };
  const closeBoth = (): void => {
    closeParagraph();
    closeList();
  };

  for (const line of markdown.split(/\r?\n/).map((text) => text.trim())) {
    const [, marks, heading] = /^(#{1,4})\s+(.+)$/.exec(line) ?? [];
    const [, item] = /^[-*]\s+(.+)$/.exec(line) ?? [];
    if (line === '') closeBoth();
    else if (marks) {
      closeBoth();
      blocks.push(`<h${marks.length}>${inline(heading!)}</h${marks.length}>`);
    } else if (item) {
      closeParagraph();
      list.push(item);
    } else if (/^-{3,}$/.test(line)) {
      closeBoth();
      blocks.push('<hr/>');
    } else {
      closeList();
      paragraph.push(line);
    }
  }
  closeBoth();
  return blocks.join('\n');
}

/** Addresses are set aside while the marks are read: what stands in them is no mark. */
function inline(text: string): string {
  const addresses: string[] = [];
  const escaped = text
    .replaceAll('\0', '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;');
  return escaped
    .replace(/(\[[^\]]+\]\()((?:https?:\/\/|\/)[^)\s]+)\)/g, (_, before: string, address: string) => {
      addresses.push(address.replaceAll('"', '&quot;'));
      return `${before}\0)`;
    })
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/(^|[^A-Za-z0-9])_([^_\n]+)_(?![A-Za-z0-9])/g, '$1<em>$2</em>')
    .replace(
      /\[([^\]]+)\]\(\0\)/g,
      (_, words: string) =>
        `<a href="${addresses.shift()}" target="_blank" rel="noopener noreferrer">${words}</a>`,
    );
}
