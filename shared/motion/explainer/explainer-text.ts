/** Whether a page's text is an explainer's. One that only writes about them isn't. */
export function isExplainerText(html: string): boolean {
  return html.includes('data-lxm-root') && /<[a-z][^<>]*\sdata-lxm-root[\s=>]/i.test(html);
}
