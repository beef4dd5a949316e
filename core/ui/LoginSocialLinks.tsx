/*
 * Shows a centred row of links to the social pages in `LOGIN_SOCIALS`, and nothing at all while
 * the keyboard is open. A press passes the address to the device's `links`; if that rejects, an
 * alert asks the user to try again.
 */
import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { SOCIAL_URLS } from '@/core/settings';
import { links } from '@/device/links';

import { Icon } from './Icon';
import { platformAlert } from './platformAlert';
import { Press } from './Press';
import { useKeyboardIsOpen } from './useKeyboardIsOpen';

/**
 * `as const` keeps each `icon` a literal type, so the check for `x` below leaves only names that
 * `Icon` accepts.
 */
export const LOGIN_SOCIALS = [
  { label: 'Instagram', icon: 'logo-instagram', url: SOCIAL_URLS.instagram },
  { label: 'TikTok', icon: 'logo-tiktok', url: SOCIAL_URLS.tiktok },
  { label: 'Facebook', icon: 'logo-facebook', url: SOCIAL_URLS.facebook },
  // The icon font has no glyph for this one.
  { label: 'X', icon: 'x', url: SOCIAL_URLS.x },
] as const;

/**
 * Drawn in a 24-unit box. The second outline lies inside the first, and the even-odd rule turns it
 * into a gap.
 */
const X_LOGO =
  'M2 2h6l5 7 6-7h2.6l-7.4 8.7L22 22h-6l-5.5-7.6L4 22H1.4l7.9-9.3L2 2Zm3.8 1.9 11 16.2h1.5l-11-16.2H5.8Z';

export function LoginSocialLinks() {
  const isTyping = useKeyboardIsOpen();
  if (isTyping) return null;

  // The `catch` sits here because `onPress` ignores the returned promise, and a failure would
  // otherwise go unhandled.
  const open = (url: string) =>
    links
      .open(url)
      .catch(() =>
        platformAlert('No pudimos abrir el enlace', 'Intenta nuevamente en unos segundos.'),
      );

  return (
    <View style={styles.row}>
      {LOGIN_SOCIALS.map(({ label, icon, url }) => (
        <Press
          pressedOpacity={0.55}
          pressedScale={0.95}
          key={label}
          accessibilityRole="link"
          accessibilityLabel={`Abrir ${label} de Kelto`}
          onPress={() => open(url)}
          style={styles.link}
        >
          {icon === 'x' ? (
            <Svg aria-hidden width={23} height={23} viewBox="0 0 24 24">
              <Path d={X_LOGO} fill="#FFFFFF" fillRule="evenodd" />
            </Svg>
          ) : (
            <Icon name={icon} size={25} color="#FFFFFF" />
          )}
        </Press>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 12 },
  link: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
