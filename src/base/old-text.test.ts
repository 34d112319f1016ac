import { expect, test } from 'vitest';
import { decodeText, readOldText } from './old-text';

test('Chinese whose bytes were taken for letters is read, and Western names stay', () => {
  const chinese = {
    '¹éÀ´µÄ¶É´¬': '归来的渡船',
    'Beyond - º£À«Ìì¿Õ(Live)': 'Beyond - 海阔天空(Live)',
    // Signs that are no longer in use have other bytes.
    '\x8f\x88\x8cWÓÑ': '張學友',
    // Cut after nine bytes.
    '¹éÀ´µÄ¶É´': '归来的渡',
    'è®¸å·\x8d': '许巍',
    'BjÃ¶rk': 'Björk',
    'Don\x92t': 'Don’t',
  };
  for (const [letters, text] of Object.entries(chinese)) expect(readOldText(letters)).toBe(text);
  const others =
    'Björk,Sigur Rós,Édith Piaf,Motörhead,Ágætis byrjun,Góðan daginn,Þjóðvísa,CORAÇÃO,EMOÇÕES,' +
    '¿Él o yo?,créée,Äänet yössä,Öö,GRÖßE,Dvořák,Кино,Êèíî,归来,Ç';
  for (const name of others.split(',')) expect(readOldText(name)).toBe(name);
});

test('a short text is read as what stands beside it', () => {
  const beside = 'ÐíÎ¡\nÊ±¹â';
  expect(readOldText('Ò»', beside)).toBe('一');
  expect(readOldText('°®ing', beside)).toBe('爱ing');
  expect(readOldText('Björk', beside)).toBe('Björk');
  expect(readOldText('°®ing', '许巍')).toBe('°®ing');
});

test.each([
  ['ÖÖ,JÄÄÄÄR,TÖÖ', 'ÖÖ,JÄÄÄÄR,TÖÖ'],
  ['Öö,ÄÄ,Öö', 'Öö,ÄÄ,Öö'],
  // Chinese signs whose two bytes look the same.
  ['ÖÖ×Ó', '种子'],
  ['ÖÖ,ÐíÎ¡', '种,许巍'],
  ['ÇçÌì', '晴天'],
  ['ÃÃÃÃ', '妹妹'],
  ['ÄÄÖÖ', '哪种'],
  ['ÌìÌìUp', '天天Up'],
])('a vowel that stands twice does not make Chinese of %s by itself', (names, right) => {
  const texts = names.split(',');
  expect(texts.map((text) => readOldText(text, texts.join('\n'))).join()).toBe(right);
});

test('a file is read in the encoding that fits, and one broken sign does not change it', () => {
  const lyrics = '[00:01.00]归来的渡船\n[00:09.00]一盏一盏街灯';
  const broken = new TextEncoder().encode(lyrics).with(11, 0xff);
  expect(decodeText(broken)).toContain('来的渡船\n[00:09.00]一盏一盏街灯');
  const letters = (text: string) => Uint8Array.from(text, (one) => one.charCodeAt(0));
  expect(decodeText(letters('[00:01]¹éÀ´µÄ¶É´¬'))).toBe('[00:01]归来的渡船');
  expect(decodeText(letters('[00:01]Où es-tu, été ?'))).toBe('[00:01]Où es-tu, été ?');
});
