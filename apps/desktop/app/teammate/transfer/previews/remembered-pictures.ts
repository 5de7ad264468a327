// Small pictures that the computer's own program makes. Each is asked for once, as long as it is remembered.

type Picture = { dataUrl: string } | null;

export const MAX_REMEMBERED = 200;

export function isThumbDataUrl(value: unknown): value is string {
  return (
    typeof value === 'string' && /^data:image\/(?:png|jpeg|gif|webp|avif);base64,[\w+/]+={0,2}$/.test(value)
  );
}

/** What is no picture, and what fails, is asked for again next time. */
export function rememberedPictures() {
  const known = new Map<string, Promise<string | null>>();

  return (key: string, ask: () => Promise<Picture>): Promise<string | null> => {
    const before = known.get(key);
    if (before) return before;
    const forget = () => {
      if (known.get(key) === asked) known.delete(key);
    };
    const asked = ask().then(
      (picture) => {
        if (isThumbDataUrl(picture?.dataUrl)) return picture.dataUrl;
        forget();
        return null;
      },
      (error) => {
        forget();
        throw error;
      },
    );
    known.set(key, asked);
    const [oldest] = known.keys();
    if (known.size > MAX_REMEMBERED && oldest !== undefined) known.delete(oldest);
    return asked;
  };
}
