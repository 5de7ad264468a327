// What a figure shows, told by the words of whoever asks for one. Those that are known are drawn exactly, from numbers; all others the model draws by eye.
import type { ElementJobInput } from '#shared/page/making/element-job.ts';
import { FIGURE_TYPES, type FigureType } from '#shared/page/making/element-kinds.ts';
import { fold } from '#shared/text/fold.ts';

/** The type that was asked for, else the one that the words name. */
export function figureType({
  source,
  description,
}: Pick<ElementJobInput, 'source' | 'description'>): FigureType | 'drawing' {
  const asked = FIGURE_TYPES.find((type) => type === source);
  if (asked) return asked;
  const folded = fold(description.normalize('NFC'));
  const named = FIGURE_WORDS.find(([, words]) => words.test(folded))?.[0];
  return named ?? (CORNERS.test(description) ? 'geometry' : 'drawing');
}

/** `words` are whole words, as folded texts have them; `begins` are beginnings of words, and `unspaced` stand in scripts without blanks. */
const said = (words: string, begins: string, unspaced = '(?!)'): RegExp =>
  new RegExp(`(?<!\\p{L})(?:(?:${words})(?!\\p{L})|${begins})|${unspaced}`, 'u');

const HOME =
  'flat|house|office|apartment|room|maison|appartement|bureau|casa|piso|vivienda|apartamento|oficina|appartamento|ufficio|escritorio|mieszkania|domu|biura|квартиры|дома|офиса';
const FIGURE_WORDS: readonly [FigureType, RegExp][] = [
  [
    'venn',
    said('venn|overlapping circles|sich uberschneidende kreise', 'венна', 'ベン図|韦恩图|文氏图|벤 다이어그램'),
  ],
  [
    'floor-plan',
    said(
      `floor ?-?plans?|(?:plan|plano|planta|pianta|rzut|план) (?:(?:of|for|de|del|di|della|do|da|d['’]une?|de la) ?)?(?:\\p{L}+ ){0,2}(?:${HOME})|plan d['’]etage|kat plan[ıi]|ev plan[ıi]|mat bang|denah`,
      'grundriss|wohnungsplan|planimetria|plattegrond|планировк|planritning|plantegning|pohjapiirros|pudorys|alaprajz',
      '間取り|平面图|平面圖|户型图|평면도|مخطط (?:المنزل|الشقة)',
    ),
  ],
  [
    'graph',
    said(
      'graph|curve|parabola|hyperbola|plot|(?:function|equation)s? (?:of|for|y|f)|sine|cosine|logarithm|kurve|courbe|graphe de la fonction|grafic[ao] d(?:e|ella|a|o) (?:la )?fun\\p{L}+|grafico della funzione|curva|grafiek van|wykres funkcji|график функции|kurva',
      'funktionsgraph|parabel|parabol|hyperbel|hyperbol|парабол|гипербол|sinuskurve',
      '\\bf\\s*\\(\\s*x\\s*\\)|\\by\\s*=|関数のグラフ|放物線|函数图像|函數圖|抛物线|拋物線|함수 그래프|포물선',
    ),
  ],
  [
    'geometry',
    said(
      'triangles?|rhombus|polygons?|raute|losange|rombo|romb|ромб|tam giac|segitiga|ucgen|haromszog|kolmio|τριγωνο',
      'quadrilat|trapez|trapec|trapecio|parallelogram|paralelogram|pythagor|pitagor|hypoten|hipoten|ipoten|geometr|dreieck|viereck|vieleck|triangul|triangol|triangel|cuadrilat|polygon|poligon|driehoek|vierhoek|veelhoek|trojkat|czworokat|wielokat|trojuhel|trekant|треугольник|четырехугольник|многоугольник|трапеци|параллелограмм|геометр',
      '三角形|四角形|四边形|四邊形|台形|梯形|삼각형|사각형|مثلث|त्रिभुज',
    ),
  ],
];
/** By its corners, as in "square ABCD". */
const CORNERS =
  /(?<!\p{L})(?:[Rr]ectangle|[Ss]quare|[Pp]entagon|[Hh]exagon|Quadrat|Rechteck|Fünfeck|Sechseck|[Cc]arré|[Pp]entagone|[Hh]exagone|[Cc]uadrado|[Rr]ectángulo|[Pp]entágono|[Hh]exágono|[Qq]uadrato|[Rr]ettangolo|[Qq]uadrado|[Rr]etângulo|[Vv]ierkant|[Rr]echthoek|[Kk]wadrat|[Pp]rostokąt|[Кк]вадрат|[Пп]рямоугольник) [A-Z]{4,6}(?!\p{L})/u;
