import { termRe } from './term-patterns.ts';

/** Words, folded, of files that speak about a kind of paper, or are a form of it that is still to be filled. */
export const ABOUT_PAPERS = termRe(
  'how to|what is|explained|introduction|overview|guide|guides|tips|tutorial|template|templates|sample|example|blank|instructions|checklist|requirements|faq|policy|rules|article|news|essay|lesson|slides|presentation|training|webinar|calculator|' +
    'hướng dẫn|mẫu|biểu mẫu|cách làm|thủ tục|quy định|bài viết|guía|plantilla|ejemplo|requisitos|modèle|exemple|notice|anleitung|vorlage|muster|leitfaden|beispiel|guida|modello|modelo|exemplo|' +
    'handleiding|voorbeeld|sjabloon|wzór|instrukcja|образец|инструкция|шаблон|örnek|rehber|contoh|panduan|模板|指南|样本|見本|ガイド|양식|안내',
);
