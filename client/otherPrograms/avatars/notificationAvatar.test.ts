/*
 * Feeds notificationAvatarSource a photo and an unaccepted SVG URL, checking that the first comes
 * back untouched and the second is drawn anew.
 */
import { notificationAvatarSource } from './notificationAvatar';

const photo = 'data:image/png;base64,AAAA';

test('a notification uses a photo as it is, and a generated avatar for an invalid value', () => {
  const bot = { id: 'bot-mira', avatarSet: 'wemblet' } as const;
  expect(notificationAvatarSource({ ...bot, color: photo })).toBe(photo);
  const script = 'data:image/svg+xml,<svg onload="alert(1)"/>';
  const picture = decodeURIComponent(notificationAvatarSource({ ...bot, color: script }));
  expect(picture).toMatch(
    /^data:image\/svg\+xml,<svg xmlns="[^"]+" width="96" height="96" viewBox="0 0 100 100"><g transform="translate\(0 9\)"><path d=/,
  );
  // Of the rejected value, only a resolved hex colour reaches the drawing.
  expect(picture).not.toContain('alert');
});
