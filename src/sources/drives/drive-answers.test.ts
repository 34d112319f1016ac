import { expect, test } from 'vitest';
import { standinSettings } from '../../../host/settings';
import { setHost } from '../../host/current';
import { MemoryHost } from '../../host/memory-host';
import { Sources } from '../sources';

/** The driver of a drive that gives this answer, as JSON text, to every question. */
function driveThatSays(type: string, answer: string) {
  const addresses = Object.keys(standinSettings).filter((name) => name.endsWith('Address'));
  const servers = Object.fromEntries(addresses.map((name) => [name, 'https://drive.test']));
  const host = new MemoryHost({
    settings: { ...standinSettings, ...servers },
    http: () => ({ status: 200, body: new TextEncoder().encode(answer) }),
  });
  setHost(host);
  const repository = { driveLogin: () => ({ get: async () => null }) };
  const services = { host, repository, backend: {}, signal: new AbortController().signal };
  return new Sources(services as unknown as ConstructorParameters<typeof Sources>[0]).of(type);
}

const first = { connectionId: '', thirdPartId: null };
const browse = { purpose: 'browse', sort: null, mark: null } as const;

const in123 = (file: string) => `{"code":200,"data":{"fileList":[{${file}}]}}`;
const inGuangya = (file: string) => `{"data":{"list":[{${file}}]}}`;
const local = (text: string) => new Date(text).getTime();

test.each<[type: string, answer: string, entry: object]>([
  ['123', in123('"fileId":9007199254740993,"fileName":"a"'), { id: '9007199254740993', name: 'a' }],
  [
    '123',
    in123('"fileID":5,"fileId":6,"type":1,"size":7'),
    { id: '5', isDirectory: true, size: 0 },
  ],
  ['123', in123('"filename":"a","contentType":"audio/flac"'), { isAudio: true }],
  ['123', in123('"filename":"a.mp3","contentType":"video/mp4"'), { isAudio: false }],
  ['123', in123('"filename":"a.mp3","contentType":"0"'), { isAudio: true }],
  ['123', in123('"filename":"a.txt","contentType":0,"category":2'), { isVideo: true }],
  [
    '123',
    in123('"updateAt":"2024-05-01 10:20:30 +0800 CST"'),
    { modifiedAt: local('2024-05-01T10:20:30') },
  ],
  [
    '123',
    in123('"update_at":"2024-05-01T10:20:30Z"'),
    { modifiedAt: Date.UTC(2024, 4, 1, 10, 20, 30) },
  ],
  [
    'guangya',
    inGuangya('"fileId":12345,"fileName":"a.flac","fileType":1'),
    { id: '12345', isAudio: true },
  ],
  ['guangya', inGuangya('"fileName":"a","mineType":"audio/x"'), { isAudio: true, isVideo: false }],
  ['guangya', inGuangya('"resType":2,"fileType":2'), { isDirectory: true, isVideo: false }],
  ['guangya', inGuangya('"ctime":86400'), { modifiedAt: 86_400_000 }],
])('%s: %s', async (type, answer, entry) => {
  const { entries } = await driveThatSays(type, answer).list(first, browse);
  expect(entries).toEqual([expect.objectContaining(entry)]);
});

const row = { path: '', thirdPartId: '7', connectionId: '' };

test.each<[type: string, answer: string, isGone: boolean | string]>([
  ['123', '{"code":1,"message":"未找到文件"}', true],
  ['123', '{"code":5066,"data":null}', true],
  ['123', '{"code":0,"data":{"fileID":7,"trashed":1}}', true],
  ['123', '{"code":0,"data":{"fileID":7,"trashed":0}}', false],
  ['123', '{"code":1,"message":"内部错误"}', '内部错误'],
  ['123', '{}', '获取文件信息失败'],
  ['115', '{"state":false,"code":430004}', true],
  ['115', '{"state":true,"data":[]}', true],
  ['115', '{"state":true,"data":{"file_name":"a.mkv"}}', false],
  ['115', '{"state":true}', '获取文件信息失败'],
  ['115', '{"message":"维护中"}', '维护中'],
  ['guangya', '{"data":{}}', true],
  ['guangya', '{"code":0}', true],
  ['guangya', '{}', '获取文件信息失败'],
  ['guangya', '{"msg":"维护中"}', '维护中'],
  ['guangya', '{"code":0,"data":{"fileInfo":{"fileId":"7"}}}', false],
  ['guangya', '{"code":500,"msg":"busy"}', 'busy'],
])('%s: a file is gone only when the drive says so: %s', async (type, answer, isGone) => {
  const asked = driveThatSays(type, answer).isGone(row);
  if (typeof isGone === 'string') await expect(asked).rejects.toThrow(isGone);
  else expect(await asked).toBe(isGone);
});
