// Which processor this Mac has: a program is made for one of two families.
import { pageScope } from './facts.ts';

export type MacArch = 'arm64' | 'x64';

export async function thisMacArch(): Promise<MacArch> {
  return macArch(await toldArchitecture(), rendererName());
}

/** By what the browser tells of it, else by the name of what draws. */
export function macArch(architecture: string, renderer: string): MacArch {
  if (architecture) return /^x86/i.test(architecture) ? 'x64' : 'arm64';
  return /intel|amd|radeon|nvidia/i.test(renderer) && !/apple m\d/i.test(renderer) ? 'x64' : 'arm64';
}

async function toldArchitecture(): Promise<string> {
  try {
    const told = await pageScope().navigator!.userAgentData!.getHighEntropyValues!(['architecture']);
    return told.architecture ?? '';
  } catch {
    return '';
  }
}

function rendererName(): string {
  try {
    const gl = document.createElement('canvas').getContext('webgl')!;
    const { UNMASKED_RENDERER_WEBGL } = gl.getExtension('WEBGL_debug_renderer_info')!;
    return String(gl.getParameter(UNMASKED_RENDERER_WEBGL));
  } catch {
    return '';
  }
}
