/** The natural size of the picture at a local address; nothing by nothing when it can't be decoded here. */
export async function decodedSize(address: string): Promise<{ w: number; h: number }> {
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    return { w: picture.naturalWidth, h: picture.naturalHeight };
  } catch {
    return { w: 0, h: 0 };
  }
}
