/**
 * The texts that differ by language. So far the app writes its texts in place, in Chinese, and both
 * languages carry the same three.
 */
const texts = { about: '关于', engineer_mode: '工程商模式', home: '首页' };
const messageTables: Readonly<Record<string, Readonly<typeof texts>>> = { en: texts, zh: texts };

/** The messages of one language: `S.current.home`. */
export class S {
  static current = new S('en', texts);

  private constructor(
    /** How numbers and dates are written, e.g. "zh_CN". */
    readonly localeName: string,
    private readonly messages: Readonly<typeof texts>,
  ) {}

  /** A language without a table keeps the messages that there are. */
  static load(locale: string): S {
    const localeName = locale.replaceAll('-', '_');
    S.current = new S(localeName, messageTables[languageOf(locale)] ?? S.current.messages);
    return S.current;
  }

  get about(): string {
    return this.messages.about;
  }
  get engineerMode(): string {
    return this.messages.engineer_mode;
  }
  get home(): string {
    return this.messages.home;
  }
}

export const AppLocalizationDelegate = {
  isSupported: (locale: string): boolean => languageOf(locale) in messageTables,
  load: S.load,
};

/** Takes the first of the phone's languages that the app has, else English. */
export function loadPhoneLanguage(languages: readonly string[]): S {
  return AppLocalizationDelegate.load(languages.find(AppLocalizationDelegate.isSupported) ?? 'en');
}

function languageOf(locale: string): string {
  return locale.split(/[-_]/)[0]!.toLowerCase();
}
