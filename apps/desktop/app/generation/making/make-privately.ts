// Makes what a person asks for on this computer: their own model writes the words, and they are laid out here.
import type { PrivateMaker } from './extension.ts';

/** Each kind of thing has a maker of its own, which is loaded when it is first asked for. */
export const makePrivately: PrivateMaker = async (request, deps, onProgress) => {
  const make = await makerOf(request.outputType);
  return make(request, deps, onProgress);
};

/** Called ahead, it has the maker here by the time that it is needed. */
export async function makerOf(outputType: string): Promise<PrivateMaker> {
  switch (outputType) {
    case 'webpage':
      return (await import('./make-page.ts')).makePage;
    case 'image':
      return (await import('./make-picture.ts')).makePicture;
    case 'audio':
      return (await import('../audio/make-audio.ts')).makeAudio;
    case 'presentation':
    case 'deck':
      return (await import('./make-deck.ts')).makeDeck;
    default:
      return (await import('./make-document.ts')).makeDocument;
  }
}
