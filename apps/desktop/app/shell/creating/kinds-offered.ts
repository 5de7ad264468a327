// What people can have made in this window.
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { SPEECH_CALL } from '../../generation/audio/audio-calls.ts';
import { motionDoors } from '../../motion/flags.ts';

/** For the composer, which also takes infographics and something to listen to. The service may allow another kind while it is there. */
export function useKindsOffered(): CreateKindKey[] {
  useStore(motionDoors);
  const kinds = kindsOffered();
  return [
    ...kinds,
    ...(kinds.includes('image') ? (['infographic'] as const) : []),
    // With a service it has a door of its own.
    ...(!kinds.includes('audio') && aiCallOffered(SPEECH_CALL) ? (['audio'] as const) : []),
  ];
}

/** This computer needs engines for pictures and sound. */
export function kindsOffered(): CreateKindKey[] {
  if (!inPrivateMode()) {
    const hasVideo = motionDoors.get().explainers;
    return [
      ...(['document', 'presentation', 'sheet', 'webpage', 'form'] as const),
      // Guests have no pictures drawn.
      ...(session.get().user?.isGuest ? [] : (['image'] as const)),
      ...(hasVideo ? (['explainer'] as const) : []),
    ];
  }
  return [
    ...(['document', 'presentation', 'sheet', 'webpage', 'form'] as const),
    ...(aiCallOffered('image-gen.draw') ? (['image'] as const) : []),
    ...(aiCallOffered('audio.record') ? (['audio'] as const) : []),
  ];
}
