// How the studio's pieces get their texts: with numbers as they are.
export type StudioTranslate = (key: string, parameters?: Record<string, string | number>) => string;
