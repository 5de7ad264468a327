// Tells in one line what to set so that Vyr works on this computer.
import { access } from 'node:fs/promises';
import type { ServiceFault } from './device-service.ts';
import type { EnginePaths } from './engine/paths.ts';
import { deviceModelSetting, VARIANTS } from './model-setting.ts';

export interface Advice {
  line: string;
  /** What is wrong with the settings; nothing when there are none. */
  fault?: ServiceFault;
}

/** Null when the settings name what is there. */
export async function modelAdvice(env: NodeJS.ProcessEnv, paths: EnginePaths): Promise<Advice | null> {
  const model = env.LX_DEVICE_MODEL?.trim();
  if (!model)
    return {
      line: 'To work with Vyr on this computer, name llama-server in LX_DEVICE_ENGINE and a GGUF model in LX_DEVICE_MODEL.',
    };
  const setting = deviceModelSetting(env);
  const off = (why: string, fault: ServiceFault): Advice => ({ line: `Vyr is off: ${why}`, fault });
  if (!setting && !model.endsWith('.gguf'))
    return off(`the model in LX_DEVICE_MODEL has to be a .gguf file, and ${model} isn't.`, 'model-missing');
  if (!setting) return off(`LX_DEVICE_VARIANT has to be one of ${VARIANT_IDS}.`, 'model-missing');
  if (!(await isThere(model)))
    return off(`there is no ${model}. Name a model in LX_DEVICE_MODEL.`, 'model-missing');
  if (!(await isThere(paths.binaryPath)))
    return off(`there is no ${paths.binaryPath}. Name llama-server in LX_DEVICE_ENGINE.`, 'engine-missing');
  if (!(await isThere(paths.promptsRoot)))
    return off(`there is no ${paths.promptsRoot}. Leave out LX_DEVICE_PROMPTS.`, 'prompts-missing');
  return null;
}

const VARIANT_IDS = Object.keys(VARIANTS).join(', ');

async function isThere(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  );
}
