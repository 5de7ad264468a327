// What a model is told that changes elements which the person has selected.
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type PromptVars, splitAtCacheBoundary } from './template-syntax.ts';

export interface ElementEditContext {
  pageTitle?: string;
  cssSelector?: string;
  elementHtml?: string;
  elements?: { cssSelector: string; elementHtml: string }[];
  /** Whether the page starts the data runtime; left out when nobody knows. */
  pageHasBoot?: boolean;
  visualContract?: string;
}

/**
 * Handed in, so this module reads no template files and knows the prompts only by name.
 */
export type BuildPrompt = (name: string, vars?: PromptVars) => string;

/** `base` stays the same from one edit to the next. */
export function elementEditPrompt(
  build: BuildPrompt,
  context: ElementEditContext = {},
): { base: string; variable: string } {
  const { pageTitle = '', cssSelector = '', elementHtml = '', elements = [], pageHasBoot } = context;
  const base = build('system');
  const markup = elements.length > 0 ? elements.map((one) => one.elementHtml).join('\n') : elementHtml;
  // Prompt variables are texts, so a flag is '1' or empty.
  const flag = (isSet: boolean) => (isSet ? '1' : '');
  // Two flags tell three cases apart: when pageHasBoot is undefined both stay empty, and the
  // prompt can keep quiet about the runtime. The lookahead in hasDrawing takes data-lx-draw but
  // not a longer name such as data-lx-drawing.
  const flags = {
    pageHasBoot: flag(pageHasBoot === true),
    pageNoBoot: flag(pageHasBoot === false),
    documentFormat: flag(context.visualContract === DOC_V1.id),
    hasDrawing: flag(/data-lx-draw(?![\w-])/.test(markup)),
  };
  const task =
    elements.length > 1
      ? build('multi-element-edit', {
          pageTitle,
          count: String(elements.length),
          elementsBlock: elementsBlock(elements),
          ...flags,
        })
      : cssSelector || elementHtml
        ? build('element-edit', { pageTitle, cssSelector, elementHtml, ...flags })
        : '';
  const { stable, variable } = splitAtCacheBoundary(task);
  // Without a stable part the base is the system prompt alone, with no blank lines after it that
  // would make it differ.
  return { base: stable ? `${base}\n\n${stable}` : base, variable };
}

/**
 * The selector stands in an attribute and is escaped, so a > "b" can't end it early. The markup
 * stays as it is inside its fence, for the model to see the real HTML. The index counts from 0.
 */
function elementsBlock(elements: NonNullable<ElementEditContext['elements']>): string {
  return elements
    .map(
      ({ cssSelector, elementHtml }, index) =>
        `<element index="${index}" selector="${escapeHtml(cssSelector)}">\n\`\`\`html\n${elementHtml}\n\`\`\`\n</element>`,
    )
    .join('\n\n');
}
