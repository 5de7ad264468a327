// The menu at a picture is often about the figure around it, or the box of its crop. Its tools are for the picture.
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';

const AROUND = '[data-lx-crop], figure:has(> img:only-of-type)';

/** The same, when it is about nothing like that. */
export function aboutPicture(context: SingleContextMenu): SingleContextMenu {
  const { tagName, attributes, outerHTML, cssSelector } = context;
  if (tagName.toLowerCase() !== 'figure' && !('data-lx-crop' in attributes)) return context;
  const around = inertTemplate(outerHTML).content.firstElementChild;
  const picture = around?.matches(AROUND) ? around.querySelector('img') : null;
  if (!picture) return context;
  return {
    ...context,
    tagName: 'img',
    attributes: Object.fromEntries([...picture.attributes].map(({ name, value }) => [name, value])),
    cssSelector: `${cssSelector} img`,
    outerHTML: picture.outerHTML,
  };
}
