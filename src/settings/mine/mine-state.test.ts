/*
 * Drives MineState against an in-memory host, a mocked picture picker and a mocked server call.
 * The hooks give every test a new host, a new user and an empty toast list, so that files,
 * preferences and messages can be compared exactly. One test follows the header picture through
 * files and preferences, the other follows a rename through its possible outcomes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CurrentUser } from '../../backend/current-user';
import { userInfo } from '../../backend/user-info';
import { MemoryHost } from '../../host/memory-host';
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { MineState } from './mine-state';

const KEY = 'profile_background_image_path';
const updateUserInfo = vi.fn();
const pickPicture = vi.fn();
let host: MemoryHost;
let user: CurrentUser;
beforeEach(() => {
  host = new MemoryHost();
  user = new CurrentUser();
  user.info = userInfo({ userName: '13900001234' });
  dialogHost.toasts = [];
  updateUserInfo.mockReset();
  pickPicture.mockReset();
});

const open = () => new MineState({ user, host, pickPicture, api: { updateUserInfo } });
const pictures = () => [...host.fileContents.keys()];

test('of the header pictures only the last stays; one that cannot be kept changes nothing', async () => {
  host.preferenceValues.set(KEY, '/documents/profile_images/gone.jpg');
  const state = open();
  // The stored path names a file that the host does not have, so the first pass has no previous
  // picture to remove. The second pass replaces profile_bg_1000.jpg by profile_bg_2000.png.
  for (const [now, ending] of [
    [1000, '.jpg'],
    [2000, '.png'],
  ] as const) {
    vi.spyOn(Date, 'now').mockReturnValue(now);
    pickPicture.mockResolvedValue({ ending, content: new Uint8Array(3) });
    await state.changePicture();
  }
  const path = '/documents/profile_images/profile_bg_2000.png';
  // The old file is removed in the background, after changePicture has ended, so its absence has
  // to be waited for.
  await vi.waitFor(() => expect(pictures()).toEqual([path]));
  expect([state.picturePath, host.preferenceValues.get(KEY)]).toEqual([path, path]);

  pickPicture.mockResolvedValueOnce(null);
  await state.changePicture();
  // The picker's null was for one call only; it now gives the picture of the loop again, and the
  // change gets as far as the write.
  vi.spyOn(host.files, 'write').mockRejectedValue(new Error('full'));
  await state.changePicture();
  expect(dialogHost.toast?.text).toBe('选择图片失败: full');
  expect([state.picturePath, pictures()]).toEqual([path, [path]]);

  const next = open();
  await vi.waitFor(() => expect(next.pictureAddress).toBe(`/files${path}`));
});

test('a new name is asked of the server only when it is one', async () => {
  const state = open();
  expect(state.nickName).toBe('13900001234');
  expect([await state.rename('  '), dialogHost.toast?.text]).toEqual([false, '昵称不能为空']);
  expect(await state.rename(' 13900001234 ')).toBe(true);
  expect(updateUserInfo).not.toHaveBeenCalled();

  updateUserInfo.mockRejectedValueOnce(new Error('cut'));
  expect([await state.rename('小美'), dialogHost.toast?.text]).toEqual([false, '修改失败: cut']);
  // A refusal by the server settles the question with true, while a call that throws gives false;
  // neither changes the name.
  updateUserInfo.mockResolvedValueOnce({ data: { code: 500, msg: null } });
  expect([await state.rename('小美'), dialogHost.toast?.text]).toEqual([true, '修改失败']);
  expect(state.nickName).toBe('13900001234');
  updateUserInfo.mockResolvedValueOnce({ data: { code: 200 } });
  expect([await state.rename(' 小美 '), state.nickName]).toEqual([true, '小美']);
  expect(updateUserInfo).toHaveBeenLastCalledWith({ nickName: '小美', userEmail: null });
});
