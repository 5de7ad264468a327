// How the create flow is set up for each kind of thing that can be asked for.
import {
  OUTPUT_TYPES,
  type OutputSource,
  type OutputTypeId,
  outputSteps,
} from '#shared/page/making/output-types.ts';

export interface OutputFlowSetup {
  visualFormat?: string;
  /** Pages have none. */
  contentIntent?: 'images' | 'video' | 'audio';
  askQuestions: boolean;
  offerDesign: boolean;
}

const INTENTS = { image: 'images', motion: 'video', audio: 'audio' } as const;

export function outputFlowSetup(type: OutputTypeId, source: OutputSource): OutputFlowSetup {
  const { doorFormat, pipeline } = OUTPUT_TYPES[type];
  const steps = outputSteps(type, source);
  return {
    ...(doorFormat && { visualFormat: doorFormat }),
    ...(pipeline !== 'page' && { contentIntent: INTENTS[pipeline] }),
    askQuestions: steps.includes('intake'),
    offerDesign: steps.includes('design'),
  };
}
