import { Stack } from 'expo-router';

/** Stands in for the layout of a folder whose own isn't built yet. */
export default function ConstructionStack() {
  return (
    <Stack
      screenOptions={{ headerShown: false, contentStyle: { backgroundColor: 'transparent' } }}
    />
  );
}
