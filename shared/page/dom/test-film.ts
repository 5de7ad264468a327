/** For tests: a short red film, 64 by 32, as the browser records it. Answers its address. */
export async function redFilm(): Promise<string> {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [64, 32];
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'red';
  const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' });
  const recorded = new Promise<Blob>((resolve) => {
    recorder.ondataavailable = ({ data }) => resolve(data);
  });
  recorder.start();
  for (let frame = 0; frame < 8; frame++) {
    context.fillRect(0, 0, 64, 32);
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  recorder.stop();
  return URL.createObjectURL(await recorded);
}

/** Whether a picture of it is red, and as wide. */
export async function isRed(address: string): Promise<boolean> {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const context = document.createElement('canvas').getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const [red, green] = context.getImageData(32, 16, 1, 1).data;
  return picture.width === 64 && red! > 200 && green! < 60;
}
