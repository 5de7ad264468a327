// Two kinds of file have a name of their own where people read them.

export const KIND_FROM_ENGINE: Readonly<Record<string, string>> = { image: 'photo' };
export const KIND_TO_ENGINE: Readonly<Record<string, string>> = { photo: 'image' };
