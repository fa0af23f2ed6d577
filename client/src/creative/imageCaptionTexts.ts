/*
 * Holds the captions and labels for generated images in 15 languages, as plain data without any
 * lookup or formatting. Each language is one constant of the same interface, and the map at the
 * end joins them under their language tags. The constants are annotated with the interface, so a
 * text missing in one language is a compile error and not a gap in the interface that users see.
 * Texts with "{n}" or "{total}" are templates, and nothing here fills them in.
 */
import type { ImageEngine, ImageFormatId, ImageQuality } from '@wemblix/schema/creative';

/**
 * Placeholders must be kept letter for letter in a translation, but may change places. Replace
 * them by name, not by position: Hindi puts "{total}" first.
 */
export interface StudioImageCopy {
  /** Caption of an image, with the placeholder "{n}". */
  version: string;
  /** Like `version`, if the "{total}" is known. */
  progress: string;
  /** The titles of the two steps of a request. */
  plan: string;
  /**
   * `plan` and `review` are also the names of the stages that `imageAnswers.ts` tells apart in a
   * request.
   */
  review: string;
  /**
   * Has no label for a missing quality, which `imageUnitUsd` prices under 'default'. Handle
   * undefined before the lookup.
   */
  qualities: Record<ImageQuality, string>;
  /**
   * Covers the engines known at compile time. `isWithinLimits` lets through names from a newer
   * server, so at run time a lookup can still give undefined, here as well as in `qualities` and
   * `formats`.
   */
  engines: Record<ImageEngine, string>;
  /**
   * The keys are ids shared with the schema and must not be translated. Those with a hyphen need
   * quotes, which is why `presentation` stands without.
   */
  formats: Record<ImageFormatId, string>;
}

// Separate from the app's own translations, since captions support more languages.

const en: StudioImageCopy = {
  version: 'Version {n}',
  progress: 'Version {n} of {total}',
  plan: 'Choose quality and quantities',
  review: 'Review images',
  qualities: { low: 'Low', medium: 'Medium', high: 'High' },
  engines: {
    auto: 'Automatic',
    studio: 'Editorial and posters',
    fast: 'Quick drafts',
    creative: 'Creative',
    precision: 'Detailed composition',
  },
  formats: {
    'instagram-post': 'Square post',
    'instagram-portrait': 'Vertical post',
    'instagram-story': 'Story or reel cover',
    'facebook-ad': 'Meta ad',
    'youtube-thumbnail': 'YouTube thumbnail',
    presentation: '16:9 slide',
    'flyer-a4': 'Flyer',
  },
};

/**
 * The qualities are feminine to agree with "calidad", while the engines are masculine. A label
 * reused beside another noun may need a different ending.
 */
const es: StudioImageCopy = {
  version: 'Versión {n}',
  progress: 'Versión {n} de {total}',
  plan: 'Elige calidad y cantidades',
  review: 'Revisa las imágenes',
  qualities: { low: 'Baja', medium: 'Media', high: 'Alta' },
  engines: {
    auto: 'Automático',
    studio: 'Diseño editorial y carteles',
    fast: 'Borradores rápidos',
    creative: 'Creativo',
    precision: 'Composición detallada',
  },
  formats: {
    'instagram-post': 'Publicación cuadrada',
    'instagram-portrait': 'Publicación vertical',
    'instagram-story': 'Historia o portada de reel',
    'facebook-ad': 'Anuncio de Meta',
    'youtube-thumbnail': 'Miniatura de YouTube',
    presentation: 'Diapositiva 16:9',
    'flyer-a4': 'Folleto',
  },
};

/**
 * Names and ratios are joined to the German noun with a hyphen, as in "Meta-Anzeige" and
 * "16:9-Folie". Both step titles are infinitives, so they address the user neither formally nor
 * informally.
 */
const de: StudioImageCopy = {
  version: 'Version {n}',
  progress: 'Version {n} von {total}',
  plan: 'Qualität und Anzahl wählen',
  review: 'Bilder prüfen',
  qualities: { low: 'Niedrig', medium: 'Mittel', high: 'Hoch' },
  engines: {
    auto: 'Automatisch',
    studio: 'Magazinlayouts und Plakate',
    fast: 'Schnelle Entwürfe',
    creative: 'Kreativ',
    precision: 'Detaillierte Komposition',
  },
  formats: {
    'instagram-post': 'Quadratischer Beitrag',
    'instagram-portrait': 'Beitrag im Hochformat',
    'instagram-story': 'Story oder Reel-Titelbild',
    'facebook-ad': 'Meta-Anzeige',
    'youtube-thumbnail': 'YouTube-Vorschaubild',
    presentation: '16:9-Folie',
    'flyer-a4': 'Flyer',
  },
};

/**
 * `version` is spelled as in English and German, so only `progress` shows the difference: "Version
 * 2 sur 4" for the second of four. The qualities agree with the feminine "qualité".
 */
const fr: StudioImageCopy = {
  version: 'Version {n}',
  progress: 'Version {n} sur {total}',
  plan: 'Choisir la qualité et les quantités',
  review: 'Vérifier les images',
  qualities: { low: 'Basse', medium: 'Moyenne', high: 'Haute' },
  engines: {
    auto: 'Automatique',
    studio: 'Mise en page magazine et affiches',
    fast: 'Ébauches rapides',
    creative: 'Créatif',
    precision: 'Composition détaillée',
  },
  formats: {
    'instagram-post': 'Publication carrée',
    'instagram-portrait': 'Publication verticale',
    'instagram-story': 'Story ou couverture de reel',
    'facebook-ad': 'Publicité Meta',
    'youtube-thumbnail': 'Miniature YouTube',
    presentation: 'Diapositive 16:9',
    'flyer-a4': 'Prospectus',
  },
};

/**
 * Hebrew runs from right to left, so an editor may show the placeholders in another order than
 * they are stored. In the string, "{n}" comes before "{total}". The qualities are feminine to
 * agree with "איכות".
 */
const he: StudioImageCopy = {
  version: 'גרסה {n}',
  progress: 'גרסה {n} מתוך {total}',
  plan: 'בחירת איכות וכמויות',
  review: 'בדיקת התמונות',
  qualities: { low: 'נמוכה', medium: 'בינונית', high: 'גבוהה' },
  engines: {
    auto: 'אוטומטי',
    studio: 'עיצוב מגזיני וכרזות',
    fast: 'טיוטות מהירות',
    creative: 'יצירתי',
    precision: 'קומפוזיציה מפורטת',
  },
  formats: {
    'instagram-post': 'פוסט ריבועי',
    'instagram-portrait': 'פוסט אנכי',
    'instagram-story': 'סטורי או תמונת שער לריל',
    'facebook-ad': 'מודעת Meta',
    'youtube-thumbnail': 'תמונה ממוזערת ל-YouTube',
    presentation: 'שקופית 16:9',
    'flyer-a4': 'עלון',
  },
};

/**
 * The total comes first here: the second of four images reads "4 में से संस्करण 2". Code that
 * filled the placeholders in order of appearance would swap the two numbers.
 */
const hi: StudioImageCopy = {
  version: 'संस्करण {n}',
  progress: '{total} में से संस्करण {n}',
  plan: 'गुणवत्ता और संख्या चुनें',
  review: 'छवियों की समीक्षा करें',
  qualities: { low: 'निम्न', medium: 'मध्यम', high: 'उच्च' },
  engines: {
    auto: 'स्वचालित',
    studio: 'संपादकीय और पोस्टर',
    fast: 'त्वरित ड्राफ़्ट',
    creative: 'रचनात्मक',
    precision: 'विस्तृत संयोजन',
  },
  formats: {
    'instagram-post': 'वर्गाकार पोस्ट',
    'instagram-portrait': 'खड़ी पोस्ट',
    'instagram-story': 'स्टोरी या रील कवर',
    'facebook-ad': 'Meta विज्ञापन',
    'youtube-thumbnail': 'YouTube थंबनेल',
    presentation: '16:9 स्लाइड',
    'flyer-a4': 'पर्चा',
  },
};

/**
 * Japanese is written without spaces between words, so "Meta広告" and "16:9スライド" have none, unlike
 * the Korean and Chinese labels.
 */
const ja: StudioImageCopy = {
  version: 'バージョン {n}',
  progress: 'バージョン {n}/{total}',
  plan: '画質と枚数を選択',
  review: '画像を確認',
  qualities: { low: '低', medium: '中', high: '高' },
  engines: {
    auto: '自動',
    studio: 'エディトリアルとポスター',
    fast: 'すばやい下書き',
    creative: 'クリエイティブ',
    precision: '緻密な構図',
  },
  formats: {
    'instagram-post': '正方形の投稿',
    'instagram-portrait': '縦長の投稿',
    'instagram-story': 'ストーリーまたはリールのカバー',
    'facebook-ad': 'Meta広告',
    'youtube-thumbnail': 'YouTubeサムネイル',
    presentation: '16:9スライド',
    'flyer-a4': 'チラシ',
  },
};

/**
 * The step titles end in nouns and not in a polite verb form, which keeps them short as headings.
 */
const ko: StudioImageCopy = {
  version: '버전 {n}',
  progress: '버전 {n}/{total}',
  plan: '품질과 수량 선택',
  review: '이미지 검토',
  qualities: { low: '낮음', medium: '보통', high: '높음' },
  engines: {
    auto: '자동',
    studio: '에디토리얼 및 포스터',
    fast: '빠른 초안',
    creative: '창의적',
    precision: '세밀한 구성',
  },
  formats: {
    'instagram-post': '정사각형 게시물',
    'instagram-portrait': '세로형 게시물',
    'instagram-story': '스토리 또는 릴스 커버',
    'facebook-ad': 'Meta 광고',
    'youtube-thumbnail': 'YouTube 썸네일',
    presentation: '16:9 슬라이드',
    'flyer-a4': '전단지',
  },
};

/**
 * Compounds with a name or ratio take a hyphen as in German, for example "YouTube-miniatuur" and
 * "16:9-dia".
 */
const nl: StudioImageCopy = {
  version: 'Versie {n}',
  progress: 'Versie {n} van {total}',
  plan: 'Kies kwaliteit en aantallen',
  review: 'Controleer de afbeeldingen',
  qualities: { low: 'Laag', medium: 'Gemiddeld', high: 'Hoog' },
  engines: {
    auto: 'Automatisch',
    studio: 'Magazinestijl en posters',
    fast: 'Snelle schetsen',
    creative: 'Creatief',
    precision: 'Gedetailleerde compositie',
  },
  formats: {
    'instagram-post': 'Vierkant bericht',
    'instagram-portrait': 'Staand bericht',
    'instagram-story': 'Omslag voor story of reel',
    'facebook-ad': 'Meta-advertentie',
    'youtube-thumbnail': 'YouTube-miniatuur',
    presentation: '16:9-dia',
    'flyer-a4': 'Flyer',
  },
};

/**
 * The qualities are adjectives that agree with the feminine "jakość", whereas "Automatycznie" and
 * "Kreatywnie" are adverbs and need no agreement.
 */
const pl: StudioImageCopy = {
  version: 'Wersja {n}',
  progress: 'Wersja {n} z {total}',
  plan: 'Wybierz jakość i liczbę',
  review: 'Sprawdź obrazy',
  qualities: { low: 'Niska', medium: 'Średnia', high: 'Wysoka' },
  engines: {
    auto: 'Automatycznie',
    studio: 'Grafika prasowa i plakaty',
    fast: 'Szybkie szkice',
    creative: 'Kreatywnie',
    precision: 'Szczegółowa kompozycja',
  },
  formats: {
    'instagram-post': 'Post kwadratowy',
    'instagram-portrait': 'Post pionowy',
    'instagram-story': 'Okładka relacji lub rolki',
    'facebook-ad': 'Reklama Meta',
    'youtube-thumbnail': 'Miniatura YouTube',
    presentation: 'Slajd 16:9',
    'flyer-a4': 'Ulotka',
  },
};

/**
 * Brazilian Portuguese. The constant drops the hyphen of its tag 'pt-BR', since an identifier
 * can't contain one; the map restores it. The qualities agree with the feminine "qualidade".
 */
const ptBR: StudioImageCopy = {
  version: 'Versão {n}',
  progress: 'Versão {n} de {total}',
  plan: 'Escolha a qualidade e as quantidades',
  review: 'Revise as imagens',
  qualities: { low: 'Baixa', medium: 'Média', high: 'Alta' },
  engines: {
    auto: 'Automático',
    studio: 'Design editorial e cartazes',
    fast: 'Rascunhos rápidos',
    creative: 'Criativo',
    precision: 'Composição detalhada',
  },
  formats: {
    'instagram-post': 'Post quadrado',
    'instagram-portrait': 'Post vertical',
    'instagram-story': 'Story ou capa de reel',
    'facebook-ad': 'Anúncio da Meta',
    'youtube-thumbnail': 'Miniatura do YouTube',
    presentation: 'Slide 16:9',
    'flyer-a4': 'Panfleto',
  },
};

/**
 * The qualities are neuter to agree with "качество". In `progress` the noun belongs to "{n}" and
 * stays singular, so no plural forms are needed for different totals.
 */
const ru: StudioImageCopy = {
  version: 'Версия {n}',
  progress: 'Версия {n} из {total}',
  plan: 'Выберите качество и количество',
  review: 'Проверьте изображения',
  qualities: { low: 'Низкое', medium: 'Среднее', high: 'Высокое' },
  engines: {
    auto: 'Автоматически',
    studio: 'Журнальная графика и плакаты',
    fast: 'Быстрые наброски',
    creative: 'Творческое',
    precision: 'Детальная композиция',
  },
  formats: {
    'instagram-post': 'Квадратная публикация',
    'instagram-portrait': 'Вертикальная публикация',
    'instagram-story': 'Обложка истории или ролика',
    'facebook-ad': 'Реклама Meta',
    'youtube-thumbnail': 'Миниатюра YouTube',
    presentation: 'Слайд 16:9',
    'flyer-a4': 'Листовка',
  },
};

/**
 * The slash in `progress` avoids a case ending on the total, which in Turkish would have to follow
 * the sound of the number: 4'ten, but 6'dan.
 */
const tr: StudioImageCopy = {
  version: 'Sürüm {n}',
  progress: 'Sürüm {n}/{total}',
  plan: 'Kalite ve adet seçin',
  review: 'Görselleri inceleyin',
  qualities: { low: 'Düşük', medium: 'Orta', high: 'Yüksek' },
  engines: {
    auto: 'Otomatik',
    studio: 'Dergi tasarımı ve afişler',
    fast: 'Hızlı taslaklar',
    creative: 'Yaratıcı',
    precision: 'Ayrıntılı kompozisyon',
  },
  formats: {
    'instagram-post': 'Kare gönderi',
    'instagram-portrait': 'Dikey gönderi',
    'instagram-story': 'Hikâye veya reels kapağı',
    'facebook-ad': 'Meta reklamı',
    'youtube-thumbnail': 'YouTube küçük resmi',
    presentation: '16:9 slayt',
    'flyer-a4': 'El ilanı',
  },
};

/**
 * Simplified Chinese. `version`, `progress` and `qualities` are the same as in `zhTW`, so a change
 * to one of them probably belongs in both.
 */
const zhCN: StudioImageCopy = {
  version: '版本 {n}',
  progress: '版本 {n}/{total}',
  plan: '选择质量和数量',
  review: '检查图片',
  qualities: { low: '低', medium: '中', high: '高' },
  engines: {
    auto: '自动',
    studio: '杂志风与海报',
    fast: '快速草图',
    creative: '创意',
    precision: '精细构图',
  },
  formats: {
    'instagram-post': '方形帖子',
    'instagram-portrait': '竖版帖子',
    'instagram-story': '快拍或短视频封面',
    'facebook-ad': 'Meta 广告',
    'youtube-thumbnail': 'YouTube 缩略图',
    presentation: '16:9 幻灯片',
    'flyer-a4': '传单',
  },
};

/**
 * Traditional Chinese with its own vocabulary, not a conversion of the characters in `zhCN`:
 * quality is "品質" here and "质量" there, a slide "投影片" and "幻灯片". Translate new texts separately.
 */
const zhTW: StudioImageCopy = {
  version: '版本 {n}',
  progress: '版本 {n}/{total}',
  plan: '選擇品質和數量',
  review: '檢查圖片',
  qualities: { low: '低', medium: '中', high: '高' },
  engines: {
    auto: '自動',
    studio: '雜誌風與海報',
    fast: '快速草圖',
    creative: '創意',
    precision: '精細構圖',
  },
  formats: {
    'instagram-post': '方形貼文',
    'instagram-portrait': '直式貼文',
    'instagram-story': '限時動態或短片封面',
    'facebook-ad': 'Meta 廣告',
    'youtube-thumbnail': 'YouTube 縮圖',
    presentation: '16:9 投影片',
    'flyer-a4': '傳單',
  },
};

/**
 * A new language needs its constant and an entry here. The object has no type annotation, so its
 * keys remain exact and `keyof typeof` gives the supported tags. Tags must match in full: there is
 * 'pt-BR' but no 'pt', and 'zh-CN' but no 'zh'. Callers have to map other tags and choose a
 * fallback themselves.
 */
export const STUDIO_IMAGE_COPY = {
  en,
  es,
  de,
  fr,
  he,
  hi,
  ja,
  ko,
  nl,
  pl,
  'pt-BR': ptBR,
  ru,
  tr,
  'zh-CN': zhCN,
  'zh-TW': zhTW,
};
