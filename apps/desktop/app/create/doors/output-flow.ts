// How the create flow is set up for each kind of thing that can be asked for.
import {
  OUTPUT_TYPES,
  type OutputSource,
  type OutputTypeId,
  outputSteps,
} from '#shared/page/making/output-types.ts';
import { KIND_NAMES, kindNamed } from '../../core/kinds/kinds.ts';

export interface OutputFlowSetup {
  visualFormat?: string;
  /** Pages have none. */
  contentIntent?: string;
  askQuestions: boolean;
  offerDesign: boolean;
}

export function outputFlowSetup(type: OutputTypeId, source: OutputSource): OutputFlowSetup {
  const { doorFormat } = OUTPUT_TYPES[type];
  const kind = kindNamed('chat', type);
  const intent = kind && KIND_NAMES[kind].intent;
  const steps = outputSteps(type, source);
  return {
    ...(doorFormat && { visualFormat: doorFormat }),
    ...(intent && { contentIntent: intent }),
    askQuestions: steps.includes('intake'),
    offerDesign: steps.includes('design'),
  };
}
