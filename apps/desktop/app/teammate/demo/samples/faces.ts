// Faces of the sample people, each as the address of a picture.

/** Head and shoulders in three colours. */
export function mockFace(background: string, skin: string, shirt: string): string {
  return address(
    `<defs><linearGradient id="b" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${background}"/>` +
      '<stop offset="1" stop-color="#f5f5f4"/></linearGradient></defs>' +
      '<rect width="96" height="96" fill="url(#b)"/>' +
      `<circle cx="48" cy="40" r="17" fill="${skin}"/>` +
      `<path d="M14 96C14 76 28 66 48 66C68 66 82 76 82 96Z" fill="${shirt}"/>`,
  );
}

function address(drawn: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">${drawn}</svg>`;
  return `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;
}
