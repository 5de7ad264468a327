/** The first picture of a film, as an address of its own. Fails when there is none, or the film is of a site that keeps it to itself. */
export async function firstPictureOf(address: string): Promise<string> {
  const film = document.createElement('video');
  const shown = new Promise((resolve, reject) => {
    film.onloadeddata = resolve;
    film.onerror = reject;
  });
  // With less than "auto" the browser reads its size, and has no picture yet.
  Object.assign(film, { crossOrigin: 'anonymous', muted: true, preload: 'auto', src: address });
  await shown;
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [film.videoWidth, film.videoHeight];
  canvas.getContext('2d')!.drawImage(film, 0, 0);
  film.removeAttribute('src');
  film.load();
  return canvas.toDataURL('image/jpeg', 0.92);
}
