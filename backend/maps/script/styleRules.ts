/**
 * What the map draws, as the style rules name it. A rule for "road" also applies to "road.local".
 */
export type Feature =
  | 'landscape'
  | 'water'
  | 'poi.park'
  | 'poi'
  | 'road.highway'
  | 'road.arterial'
  | 'road.local'
  | 'administrative.locality'
  | 'administrative.neighborhood';

export type Element =
  | 'geometry.fill'
  | 'geometry.stroke'
  | 'labels.text.fill'
  | 'labels.text.stroke';

export interface StyleRule {
  featureType?: string | null;
  elementType?: string | null;
  stylers: readonly object[];
}

const DAY: StyleRule[] = [
  rule('all', 'geometry', '#F2F3EF'),
  rule('all', 'labels.text.fill', '#5B6770'),
  rule('all', 'labels.text.stroke', '#FFFFFF'),
  rule('water', 'geometry', '#A9D8EE'),
  rule('water', 'labels.text.fill', '#3F7E9E'),
  rule('poi.park', 'geometry', '#CDE8C4'),
  rule('poi.park', 'labels.text.fill', '#3F7A3A'),
  rule('road', 'geometry.fill', '#FFFFFF'),
  rule('road', 'geometry.stroke', '#DADFE3'),
  rule('road.highway', 'geometry.fill', '#FBE7A8'),
  rule('road.highway', 'geometry.stroke', '#E8CB74'),
];

function rule(featureType: string, elementType: string, color: string): StyleRule {
  return { featureType, elementType, stylers: [{ color }] };
}

/**
 * Returns a function that finds the colour of a feature's element, or null if the rules hide it.
 * The last matching rule wins.
 */
export function painter(rules: readonly StyleRule[]) {
  const known = new Map<string, string | null>();
  return (feature: Feature, element: Element): string | null => {
    const key = `${feature} ${element}`;
    if (!known.has(key)) known.set(key, find([...DAY, ...rules], feature, element));
    return known.get(key) ?? null;
  };
}

function find(rules: StyleRule[], feature: Feature, element: Element): string | null {
  let color: string | null = null;
  let isHidden = false;
  for (const { featureType, elementType, stylers } of rules) {
    if (!holdsFor(featureType, feature) || !holdsFor(elementType, element)) continue;
    for (const styler of stylers as { color?: string; visibility?: string }[]) {
      if (styler.color) color = styler.color;
      if (styler.visibility) isHidden = styler.visibility === 'off';
    }
  }
  return isHidden ? null : color;
}

const holdsFor = (group: string | null | undefined, member: string) =>
  !group || group === 'all' || member === group || member.startsWith(`${group}.`);
