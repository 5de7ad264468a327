// Makes a document on this computer: first its plan, then the words of one section after the other.
import { cleanSectionBlocks, type SectionBlock } from '#shared/device-ai/words/section-blocks.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { askDevice, askOutline, wishOf } from './ask-device.ts';
import type { PrivateMaker } from './extension.ts';
import { plainHtml } from './plain-layout.ts';
import { saveMade, withContent } from './save-made.ts';

/** A section that the model couldn't write keeps its heading and a hint, and the person is told how many there are. */
export const makeDocument: PrivateMaker = async (request, deps, onProgress) => {
  if (guardAiCall('create.doc-section')) return 'blocked';
  onProgress({ step: 'outline' });
  const outline = await askOutline('doc', request, deps);
  if (!outline) return null;

  const total = outline.sections.length;
  const sections: SectionBlock[][] = [];
  const isOutline = request.mode === 'cowrite';
  for (const [index, section] of isOutline ? [] : outline.sections.entries()) {
    onProgress({ step: 'writing', section: section.title, done: index, total });
    const asked = { outline, index, request: wishOf(request) };
    const written = await askDevice('/ai/create/doc-section', asked, deps).catch((error: unknown) => {
      // What there is by now has taken minutes to write.
      if (deps.signal?.aborted || !sections.some((blocks) => blocks.length > 0)) throw error;
      return { blocks: [] };
    });
    sections.push(cleanSectionBlocks(written.blocks));
  }

  onProgress({ step: 'saving' });
  const title = request.title.trim() || outline.title;
  const html = await plainHtml('doc', title, outline, { sections }, deps);
  const made = await saveMade(request, deps, title, withContent(html));
  const empty = sections.filter((blocks) => blocks.length === 0).length;
  if (made && empty > 0) showToast(deps.t('making.emptySections', { count: empty, total }), { kind: 'info' });
  return made;
};
