// Devices by their names in all languages, where the ask is after photos or clips and the name can mean nothing else.

import { fold } from '#shared/text/fold.ts';

const NAMES: Readonly<Record<string, string>> = {
  phone:
    'iphone|android|smartphone|handy|telefon|telefons|móvil|celular|teléfono|téléphone|cellulare|telefonino|telemóvel|telefone|telefoon|mobiel|komórka|komórką|telefonu|telefonem|телефон|телефона|телефоне|телефоном|ponsel|هاتف|फोन|手机|手機|スマホ|携帯|휴대폰|핸드폰|폰',
  camera:
    'kamera|cámara|caméra|fotocamera|câmera|fotoapparat|spiegelreflex|aparat|aparatem|камера|камеры|камерой|фотоаппарат|カメラ|相机|相機|카메라|canon|nikon',
  tablet: 'ipad|tablet',
  gopro: 'gopro',
  drone: 'drohne|dron|drone|дрон|дрона|ドローン|无人机|空拍機|드론|flycam',
};
const DEVICE_OF: ReadonlyMap<string, string> = new Map(
  Object.entries(NAMES).flatMap(([device, names]) =>
    names.split('|').map((name): [string, string] => [fold(name), device]),
  ),
);

/** The device that a folded word names. */
export function deviceNamed(word: string): string | undefined {
  return DEVICE_OF.get(word);
}
