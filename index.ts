// The router must come first, since it also starts React Native.
import 'expo-router/entry';
// The system may start the app without a screen, only to deliver a position. No layout loads then,
// so the tasks must be defined as soon as the script has run.
import '@/start/backgroundTasks';
// This must run before the first screen reads the address.
import '@/start/outerAddress';
