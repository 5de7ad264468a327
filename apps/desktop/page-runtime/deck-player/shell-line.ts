/**
 * What a presented deck and the shell that holds it say to each other. The shell turns the slides and follows them; the
 * deck tells it that the person wants to leave.
 */
import type { DeckDrive, FrameToHost } from '#shared/frame/frame-channels.ts';
import { frameEnvelope, isFrameEnvelope, shellOriginFor } from '#shared/frame/frame-envelope.ts';
import type { DeckPlayer } from './deck-player.ts';

/**
 * In a window of its own, window.parent is the window itself, so nothing is hooked up. Inside a
 * shell, drives come in as messages, while turns, scrolls and the wish to leave go out through the
 * player's callbacks.
 */
export function hearShell(player: DeckPlayer): void {
  const shell = window.parent;
  if (shell === window) return;
  const origin = shellOriginFor(location.origin);
  const tell = <C extends keyof FrameToHost>(channel: C, payload: FrameToHost[C]) =>
    shell.postMessage(frameEnvelope(channel, [payload]), origin);
  const tellPlace = (id: string) => tell('deck:counter', { id, text: player.counter(), away: player.away() });

  addEventListener('message', ({ source, origin: from, data }) => {
    // Any window can post here, so the sender and its origin must both match before the data is
    // looked at.
    if (source !== shell || from !== origin || !isFrameEnvelope(data) || data.channel !== 'deck:drive') return;
    const drive = data.args[0] as DeckDrive | undefined;
    if (typeof drive !== 'object' || drive === null) return;
    // The first field found decides: a drive with both read and go only reads. The answer carries
    // back the id it was asked with.
    if ('read' in drive) tellPlace(String(drive.read));
    else if ('go' in drive) player.go(Number(drive.go));
    else if ('step' in drive) player.step(Number(drive.step));
    else if ('scroll' in drive) player.scrollBy(Number(drive.scroll.x) || 0, Number(drive.scroll.y) || 0);
    else if (typeof drive.key === 'string') {
      const { key, shift: shiftKey = false } = drive;
      // Dispatched on the window, the key reaches listeners there but none on the document or its
      // elements.
      dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }));
    }
  });
  player.onTurn(() => tellPlace(''));
  player.onScroll((x, y) => tell('deck:scroll', { x, y }));
  player.onLeave((type) => shell.postMessage({ source: 'lx-presentation', type }, origin));
}
