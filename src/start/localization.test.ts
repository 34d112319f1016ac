/*
 * Checks which language the phone's list of locales selects, and that the home text comes with it.
 */
import { expect, test } from 'vitest';
import { loadPhoneLanguage } from './localization';

test.each([
  [['zh-CN'], 'zh_CN'],
  [['fr-FR', 'zh'], 'zh'],
  [['fr-FR'], 'en'],
])('a phone set to %j takes the texts of "%s"', (languages, localeName) => {
  const messages = loadPhoneLanguage(languages);
  expect([messages.localeName, messages.home]).toEqual([localeName, '首页']);
});
