// As systems name the pictures that they take of the screen.

const NAMES =
  "screen[ _-]?(?:shot|capture|grab)|bildschirm(?:foto|aufnahme)|capture d[’'_ ]?[ée]cran|captur[ae]|schermata|istantanea|" +
  'schermafbeelding|schermafdruk|skärmavbild|skärmbild|skærmbillede|skjermbilde|skjermdump|näyttökuva|kuvakaappaus|skjáskot|' +
  'zrzut ekranu|sn[ií]mek obrazovky|snímka obrazovky|snimka zaslona|posnetek zaslona|képernyő(?:kép|fotó)|ekran (?:resmi|görüntüsü|alıntısı)|' +
  'tangkapan layar|skrinshot|снимок экрана|скриншот|екранна снимка|στιγμιότυπο|ảnh (?:chụp )?màn hình|スクリーンショット|スクショ|스크린샷|' +
  '화면 캡처|屏幕(?:截图|快照|截屏)|截[图圖屏]|螢幕(?:截圖|快照|擷取)|لقطة (?:ال)?شاشة|צילום מסך|स्क्रीनशॉट';
const BEGINS = new RegExp(`^(?:simulator )?(?:${NAMES})`, 'iu');
const FOLDER = new RegExp(`(?:^|/)(?:${NAMES})\\p{L}{0,2}(?:$|/)`, 'iu');

/** Whether a picture's name, or that of a folder in which it lies, says that it shows a screen. */
export function isScreenshot(name: string, folder = ''): boolean {
  return BEGINS.test(name.normalize('NFC')) || FOLDER.test(folder.normalize('NFC'));
}
