/** Vyr's mark, on the tools of the frame that offer her work or show it. */
import { type AiMarkOptions, aiMarkSvg } from '#shared/draw/ai-mark.ts';
import { tkHardenSvg } from './tool-styles.ts';

export function vyrMark(options: AiMarkOptions = {}): Element {
  const holder = document.createElement('template');
  holder.innerHTML = aiMarkSvg(options);
  return tkHardenSvg(holder.content.firstElementChild!);
}
