// Between the moment a frame is shown and its page's first picture, the frame is empty. The shell covers it until then.
import { onHostMessage, postToHost } from './host-link.ts';

export function installFirstPicture(): void {
  // A frame out of sight waits with its picture. That is made right after the first call, and before the second.
  onHostMessage('frame:draw', () => requestAnimationFrame(() => setTimeout(() => postToHost('frame:drawn'))));
}
