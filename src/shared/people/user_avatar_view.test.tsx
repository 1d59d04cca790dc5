/*
 * Checks that `UserAvatarView` falls back to the drawing when a remembered picture's address stops
 * working, using a blob address that the test can revoke.
 */
import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { UserAvatarView } from './user_avatar_view.tsx';

test('a face that was shown before and can no longer be loaded gives way to the drawing', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>';
  const avatarUrl = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
  // A new key mounts a new view, so its image has to load the address afresh.
  const show = (key: string) =>
    render(<UserAvatarView key={key} profile={{ avatarUrl, displayName: '阿树' }} size={40} />).element();
  await expect.poll(() => show('first').querySelector('.known-face')).not.toBeNull();
  URL.revokeObjectURL(avatarUrl);
  await expect.poll(() => show('later').querySelector('.instead > img')).not.toBeNull();
});
