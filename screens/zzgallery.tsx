import { useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { View } from 'react-native';
import { KeltoThemeProvider, useKeltoTheme } from '@/passenger/shell/KeltoThemeProvider';
import { AppHeader } from '@/passenger/shell/kit/AppHeader';
import { ErrorState } from '@/passenger/shell/kit/ErrorState';
import { LoadingState } from '@/passenger/shell/kit/LoadingState';
import { RouteCard } from '@/passenger/shell/kit/RouteCard';
import { Screen } from '@/passenger/shell/kit/Screen';
import { SearchBox } from '@/passenger/shell/kit/SearchBox';
import { SectionTitle } from '@/passenger/shell/kit/SectionTitle';
import { UnitCard } from '@/passenger/shell/kit/UnitCard';
import { StatusChip } from '@/passenger/shell/kit/StatusChip';
import { KeltoInlineLoader } from '@/passenger/shell/loaders/KeltoInlineLoader';
import { KeltoScreenLoader } from '@/passenger/shell/loaders/KeltoScreenLoader';
import * as M from '@/passenger/shell/module/pageKit';
import { KeltoModalProvider } from '@/passenger/shell/dialogs/KeltoModalProvider';
import { KeltoAlert } from '@/passenger/shell/dialogs/KeltoAlert';
import { LogoutConfirmModal } from '@/passenger/shell/dialogs/LogoutConfirmModal';
import { ProfileEmpty } from '@/core/ui/ProfileEmpty';
import { SettingsRow } from '@/core/ui/SettingsRow';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';

const long = 'Urbanización Doctor José Gregorio Hernández de la Cruz de los Milagros';
const no = () => undefined;
const PAGES: Record<string, () => React.ReactNode> = {
  a: () => (<Screen><AppHeader title="Hola, María Fernanda de los Ángeles" subtitle="Maturín, Monagas" eyebrow="INICIO" avatarName="Ana" onAvatar={no} onNotifications={no} unreadCount={12} onSchedule={no} onLocate={no} />
    <AppHeader compact title="Actividad" onNotifications={no} unreadCount={0} />
    <SearchBox value="" onChangeText={no} /><View style={{height:8}}/><SearchBox value={long} onChangeText={no} />
    <SectionTitle title="Trayectos cercanos" action="Ver todos" />
    <RouteCard route={{ id: '1', code: 'T-01', name: 'Centro → Tipuro', color: '#18A653', origin: 'Centro', destination: 'Tipuro', activeUnits: 6, etaLabel: '4 min' }} />
    <RouteCard route={{ id: '2', code: 'T-103', name: long, color: '#F08C00', origin: long, destination: long }} />
    <UnitCard unit={{ type: 'CARRO_PUESTO', code: 'K-101', route: { name: 'Centro → Tipuro' }, signal: 'LIVE', etaLabel: '4 min' }} favorite onFavorite={no} onPress={no} />
    <UnitCard unit={{ type: 'VAN', plate: 'AB123CD', route: long }} onFavorite={no} favoritePending />
    <View style={{flexDirection:'row',gap:6,flexWrap:'wrap'}}><StatusChip label="Activa" tone="green" /><StatusChip label="Aviso" tone="warning" /><StatusChip label="Error" tone="danger" /><StatusChip label="Kelto" /></View>
  </Screen>),
  b: () => (<Screen><LoadingState /><View style={{height:10}}/><ErrorState onRetry={no} /><View style={{height:10}}/><KeltoInlineLoader label="Cargando viajes" rows={3} /><View style={{height:10}}/><ProfileEmpty artwork="routes" title="Aún no hay trayectos" text="Cuando abramos uno cerca de ti lo verás aquí." /><View style={{height:10}}/><ProfileEmpty title="Sin movimientos" text="Nada por aquí." /></Screen>),
  c: () => (<Screen><M.ModuleHero icon="wallet" eyebrow="SALDO" title="Tu saldo Kelto" description="Recarga y paga sin efectivo." ><View style={{flexDirection:'row',gap:8}}><M.MetricPill icon="cash" value="$ 1.234.567,89" label="Disponible" /><M.MetricPill tone="success" icon="leaf" value="30%" label="Energía" /></View></M.ModuleHero>
    <M.SectionHeader title="Avisos" subtitle="Lo último" action="Leer todas" onAction={no} />
    <M.HorizontalPills items={[{key:'a',label:'Todas',count:0,icon:'list'},{key:'b',label:'Viajes',count:12},{key:'c',label:'Pagos'}]} value="b" onChange={no} />
    <M.InlineNotice title="Alertas activas" text="Te avisaremos cuando tu Kelto esté cerca." tone="success" /><View style={{height:6}}/><M.InlineNotice title="Permiso pendiente" text={long} tone="warning" action="Abrir" onAction={no} /><View style={{height:6}}/><M.InlineNotice text="Información" /><View style={{height:6}}/><M.InlineNotice text="Algo falló" tone="danger" />
    <View style={{height:10}}/><M.QuickAction icon="people" label="Invita y gana" value={long} badge={12} onPress={no} /><View style={{height:6}}/><SettingsRow icon="log-out-outline" label="Cerrar sesión" tone="danger" onPress={no} /><View style={{height:10}}/><M.EmptyPanel icon="star" title="Sin favoritos" text="Guarda tus conductores preferidos." action="Explorar" onAction={no} /></Screen>),
  d: () => <KeltoScreenLoader title="Mi perfil" subtitle="Tus datos y preferencias" variant="profile" />,
  e: () => <KeltoScreenLoader title="Viaje" subtitle="Detalle" variant="trip" />,
  f: () => <Alert />,
  g: () => <><LogoutConfirmModal visible onCancel={no} onConfirm={no} /></>,
  h: () => <Screen><ProfilePageHeader title="Preferencias" subtitle="Notificaciones y aspecto" /></Screen>,
};
function Alert() { useEffect(() => { KeltoAlert.alert('No pudimos activar la biometría', 'Inicia sesión manualmente antes de activar la biometría.', [{ text: 'Ahora no', style: 'cancel' }, { text: 'Activar' }]); }, []); return <Screen><View/></Screen>; }
function Page() { const { p = 'a', t } = useLocalSearchParams<{ p?: string; t?: string }>(); const { setMode, mode } = useKeltoTheme();
  useEffect(() => { if (t === 'dark') void setMode('dark'); }, [t, setMode]); const P = PAGES[p]!; return <View key={mode} style={{ flex: 1 }}><P /></View>; }
export default function Gallery() { return <KeltoThemeProvider><KeltoModalProvider><Page /></KeltoModalProvider></KeltoThemeProvider>; }
