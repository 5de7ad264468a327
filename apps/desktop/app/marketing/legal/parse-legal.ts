// The small markdown of the legal texts and tutorials: a title, a line that says when it was changed, sections of paragraphs
// and lists. Nothing else is a mark.

export type LegalBlock = { kind: 'p'; text: string } | { kind: 'ul'; items: string[] };

export interface LegalDoc {
  title: string;
  lastUpdated: string;
  /** What stands before the first section. */
  intro: LegalBlock[];
  sections: { heading: string; blocks: LegalBlock[] }[];
}

/** Bold runs and links stay in the texts as they are written. */
export function parseLegalMarkdown(source: string): LegalDoc {
  const doc: LegalDoc = { title: '', lastUpdated: '', intro: [], sections: [] };
  let blocks = doc.intro;
  let paragraph: string[] = [];
  let isListOpen = false;
  const endBlock = (): void => {
    if (paragraph.length > 0) blocks.push({ kind: 'p', text: paragraph.join(' ') });
    paragraph = [];
    isListOpen = false;
  };
  const addItem = (item: string): void => {
    const last = blocks.at(-1);
    if (isListOpen && last?.kind === 'ul') last.items.push(item);
    else blocks.push({ kind: 'ul', items: [item] });
    isListOpen = true;
  };

  const lines = source.replace(/<!--[\s\S]*?-->/g, '').split(/\r?\n/);
  for (const line of lines.map((one) => one.trim())) {
    const isDate = !doc.lastUpdated && doc.sections.length === 0 && /^_.+_$/.test(line);
    if (line.startsWith('- ')) {
      if (paragraph.length > 0) endBlock();
      addItem(line.slice(2).trim());
    } else if (line === '') {
      endBlock();
    } else if (line.startsWith('# ')) {
      endBlock();
      doc.title = line.slice(2).trim();
    } else if (line.startsWith('## ')) {
      endBlock();
      blocks = [];
      doc.sections.push({ heading: line.slice(3).trim(), blocks });
    } else if (isDate) {
      endBlock();
      doc.lastUpdated = line.slice(1, -1).trim();
    } else {
      paragraph.push(line);
      isListOpen = false;
    }
  }
  endBlock();
  return doc;
}
