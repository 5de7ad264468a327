// How a markdown file looks: a page to read, with the type of a document.

export const MD_DOC_CSS = `
.lx-md { max-width: 720px; margin: 0 auto; padding: var(--ds-8) var(--ds-6) var(--ds-16); font-size: 16px; line-height: 1.65; }
.lx-md > :is(h2, h3, h4, h5, h6) { margin-top: 1.6em; }
.lx-md > style + * { margin-top: 0; }
.lx-md > h2 { font-size: 30px; }
.lx-md > h3 { padding-bottom: var(--ds-1); border-bottom: 1px solid var(--ds-line); font-size: 23px; }
.lx-md > h4 { font-size: 19px; }
.lx-md > * { margin-bottom: 1em; }
`;
