// The sample sources of live data: a clock that goes, and weather that stays.
import type { LiveDataSource } from '#shared/service/live-data.ts';

interface LiveSource extends LiveDataSource {
  answer(query: URLSearchParams): Record<string, string>;
}

const ZONES = {
  Berlin: 'Europe/Berlin',
  London: 'Europe/London',
  'New York': 'America/New_York',
  Tokyo: 'Asia/Tokyo',
};

export const LIVE_SOURCES: readonly LiveSource[] = [
  {
    id: 'clock',
    name: 'Clock',
    description: 'The time in a city',
    parameters: [
      {
        name: 'zone',
        label: 'City',
        isRequired: true,
        options: Object.entries(ZONES).map(([label, value]) => ({ value, label })),
      },
    ],
    answer(query) {
      const timeZone = Object.values(ZONES).find((zone) => zone === query.get('zone')) ?? 'UTC';
      const city = Object.entries(ZONES).find(([, zone]) => zone === timeZone)?.[0] ?? 'UTC';
      const now = new Date();
      return {
        [`Time in ${city}`]: now.toLocaleTimeString('en-GB', { timeZone, hour: '2-digit', minute: '2-digit' }),
        Date: now.toLocaleDateString('en-GB', { timeZone, weekday: 'long', day: 'numeric', month: 'long' }),
      };
    },
  },
  {
    id: 'weather',
    name: 'Weather',
    description: 'How it is outside',
    parameters: [{ name: 'place', label: 'Place', isRequired: true, placeholder: 'Bergen' }],
    answer: (query) => ({
      [`Weather in ${query.get('place')!.trim().slice(0, 60)}`]: '14 °C',
      Sky: 'Light clouds',
      Wind: '3 m/s from the west',
    }),
  },
];
